/** Taken before the site begins, which may replace whatever it can reach. */
const { apply, defineProperty } = Reflect
const { addEventListener, performance } = globalThis
const { now } = performance

/** So many at once hold up nothing. */
const MESSAGES_AT_ONCE = 1000

/** For less than this, the window is busy with them. */
const PAUSE_MS = 200

/**
 * A script that writes there without end would fill Chromium's memory and hold up the window for minutes, so it waits now
 * and then. The calls stay Chromium's own, which names the line that they come from.
 */
export function paceConsole(world: typeof globalThis): void {
  let { console } = world
  let messages = 0
  let pausedAt = Number.NEGATIVE_INFINITY
  const pace = () => {
    messages += 1
    if (messages % MESSAGES_AT_ONCE !== 0) return
    const end = pausedAt + PAUSE_MS
    // No call could hold up a whole page for a while, and such a script is busy anyway.
    do pausedAt = apply(now, performance, [])
    while (pausedAt < end)
  }
  // Each error that nobody has caught stands there, too.
  for (const type of ['error', 'unhandledrejection']) apply(addEventListener, world, [type, pace, true])
  defineProperty(world, 'console', {
    configurable: true,
    get() {
      pace()
      return console
    },
    set(this: unknown, value) {
      // What has the window below it gets one of its own.
      if (this === world) console = value
      else
        defineProperty(this as object, 'console', {
          value,
          configurable: true,
          enumerable: true,
          writable: true,
        })
    },
  })
}
