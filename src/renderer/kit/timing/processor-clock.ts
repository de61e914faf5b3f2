/** Long enough that the thread gets its share of a processor, as any busy one does, and not what it has saved in its rest. */
const TURN_MS = 50
/** Between two looks at the clock that are further apart, another thread had the processor. */
const LONGEST_LOOK_MS = 0.5

/** No page is told how long a thread has run. So this one works for a while, and answers how much of that it got to run. */
addEventListener('message', () => {
  let ranMs = 0
  for (let last = performance.now(); ranMs < TURN_MS; ) {
    const now = performance.now()
    if (now - last < LONGEST_LOOK_MS) ranMs += now - last
    last = now
  }
  postMessage(ranMs)
})
