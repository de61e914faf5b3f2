/** Taken before the site begins, which may replace whatever it can reach. */
const { apply } = Reflect

const PACED_MS = 30_000
const PAUSE_MS = 300

let end = 0

/** The answer lets a script go on only when Chromium has done what that has wanted so far. */
export function createWait(world: typeof globalThis): () => void {
  const { URL } = world
  const { createObjectURL, revokeObjectURL } = URL
  const nothing = new world.Blob()
  // This call returns when Chromium has come to it.
  return () => apply(revokeObjectURL, URL, [apply(createObjectURL, URL, [nothing])])
}

/** For a while, the site waits so now and then. */
export function keepPace(): void {
  const isPaced = performance.now() < end
  end = performance.now() + PACED_MS
  if (!isPaced) void waitAgain()
}

async function waitAgain(): Promise<void> {
  const wait = createWait(globalThis)
  while (performance.now() < end) {
    wait()
    // The site could end a timer.
    await scheduler.postTask(() => {}, { delay: PAUSE_MS })
  }
}
