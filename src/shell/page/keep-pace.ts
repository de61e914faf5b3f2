const PACED_MS = 30_000
const PAUSE_MS = 300

let end = 0

/** For a while, lets the site go on only when Chromium has done what it has wanted so far. */
export function keepPace(): void {
  const isPaced = performance.now() < end
  end = performance.now() + PACED_MS
  if (!isPaced) void waitAgain()
}

async function waitAgain(): Promise<void> {
  while (performance.now() < end) {
    // This call returns when Chromium has come to it.
    URL.revokeObjectURL(URL.createObjectURL(new Blob()))
    // The site could end a timer.
    await scheduler.postTask(() => {}, { delay: PAUSE_MS })
  }
}
