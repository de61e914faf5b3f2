/** Runs in each worker of a site, before the site's own script. */
import { paceConsole } from './pace-console'

/** For this long, Chromium is busy with what a few workers write between their pauses. */
const PAUSE_MS = 250

const { wait } = Atomics
const { Memory } = WebAssembly
let place: Int32Array | undefined
let pausedAt = Number.NEGATIVE_INFINITY

// What it writes goes through the page, and no call of a worker can wait for that.
paceConsole(globalThis, () => {
  // Before the worker has begun, this would hold it up for ever.
  place ??= new Int32Array(new Memory({ initial: 1, maximum: 1, shared: true }).buffer)
  wait(place, 0, 0, Math.max(0, pausedAt + PAUSE_MS - performance.now()))
  pausedAt = performance.now()
})
