import ProcessorClock from './processor-clock?worker'

/** In a longer one the window is hidden. */
const LONGEST_FRAME_MS = 100
/** However busy the computer is, so much work gets done. */
const LEAST_WORK_MS = 500

/**
 * Ends after so much time, but not while the window is hidden, and later on a busy computer: there the work that
 * somebody waits for takes longer, too.
 */
export async function patience(ms: number, signal = new AbortController().signal): Promise<false> {
  await timeShown(ms / 2, signal)
  // Most work is done by now, and the clock costs as much as it counts.
  if (!signal.aborted) await Promise.all([timeShown(ms / 2, signal), timeToWork(LEAST_WORK_MS, signal)])
  return false
}

async function timeShown(ms: number, signal: AbortSignal): Promise<void> {
  let last = performance.now()
  for (let shownMs = 0; shownMs < ms && !signal.aborted; ) {
    const now = await nextFrame()
    shownMs += Math.min(now - last, LONGEST_FRAME_MS)
    last = now
  }
}

/** Ends once a busy thread has had a processor for so long. */
async function timeToWork(ms: number, signal: AbortSignal): Promise<void> {
  const clock = new ProcessorClock()
  for (let ranMs = 0; ranMs < ms && !signal.aborted; ) {
    await nextFrame()
    clock.postMessage(null)
    ranMs += await new Promise<number>(resolve => {
      clock.onmessage = ({ data }) => resolve(data)
    })
  }
  clock.terminate()
}

function nextFrame(): Promise<number> {
  return new Promise(requestAnimationFrame)
}
