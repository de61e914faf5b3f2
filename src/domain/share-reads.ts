/**
 * Lets callers share a read without ever answering them with a state older than their call: whoever asks while
 * one runs gets the next, which starts when that one ends.
 */
export function shareReads<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let running: Promise<Value> | undefined
  let following: Promise<Value> | undefined

  const start = (): Promise<Value> => {
    following = undefined
    running = read().finally(() => {
      running = undefined
    })
    return running
  }

  return () => {
    if (!running && !following) return start()
    following ??= running!.then(start, start)
    return following
  }
}
