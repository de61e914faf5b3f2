/** Longer than between two words. */
const PAUSE_MS = 2000
/** Between two lines. Whoever has just run a command, and types no more, waits for what comes of it. */
const PAUSE_AFTER_ENTER_MS = 500

let pausedAt = Number.NEGATIVE_INFINITY

export function followTyping(): () => void {
  const follow = ({ key }: KeyboardEvent) => {
    pausedAt = performance.now() + (key === 'Enter' ? PAUSE_AFTER_ENTER_MS : PAUSE_MS)
  }
  addEventListener('keydown', follow, true)
  return () => removeEventListener('keydown', follow, true)
}

/** For what opens by itself, and would get the rest of a line that the user is typing elsewhere. */
export async function typingPaused(): Promise<void> {
  const restMs = pausedAt - performance.now()
  if (restMs <= 0) return
  await new Promise(resolve => setTimeout(resolve, restMs))
  await typingPaused()
}
