import { patience } from '../../kit/timing/patience'

/** What comes next through the port, or from the frame. Nothing when it takes too long. */
export async function nextWord<Word>(
  longestMs: number,
  target: MessagePort | Window,
  frame: MessageEventSource | null = null,
): Promise<Word | undefined> {
  const waiting = new AbortController()
  const word = new Promise<Word>(resolve =>
    target.addEventListener(
      'message',
      event => {
        const { source, data } = event as MessageEvent<Word>
        if (source === frame) resolve(data)
      },
      waiting,
    ),
  )
  const heard = await Promise.race([word, patience(longestMs, waiting.signal)])
  waiting.abort()
  return heard || undefined
}
