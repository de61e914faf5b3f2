/** Longer than between two words. */
const PAUSE_MS = 2000

let typedAt = Number.NEGATIVE_INFINITY

export function followTyping(): () => void {
  const follow = ({ key }: KeyboardEvent) => {
    // Whoever has just run a command waits for what comes of it.
    typedAt = key === 'Enter' ? Number.NEGATIVE_INFINITY : performance.now()
  }
  addEventListener('keydown', follow, true)
  return () => removeEventListener('keydown', follow, true)
}

/** For what opens by itself, and would get the rest of a line that the user is typing elsewhere. */
export async function typingPaused(): Promise<void> {
  const restMs = typedAt + PAUSE_MS - performance.now()
  if (restMs <= 0) return
  await new Promise(resolve => setTimeout(resolve, restMs))
  await typingPaused()
}
