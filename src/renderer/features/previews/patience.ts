/** A computer on which the window is drawn less often is busy. */
const SLOWEST_FRAME_MS = 1000 / 30

/**
 * Ends after so much time, but not while the window is hidden, and later on a busy computer: there the work that
 * somebody waits for takes longer, too.
 */
export async function patience(ms: number, signal?: AbortSignal): Promise<false> {
  const end = performance.now() + ms
  for (let drawn = 0; drawn < ms || performance.now() < end; drawn += SLOWEST_FRAME_MS) {
    if (signal?.aborted) break
    await new Promise(requestAnimationFrame)
  }
  return false
}
