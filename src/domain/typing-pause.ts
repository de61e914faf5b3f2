/** Longer than between two words, and than most people need between two lines. */
export const TYPING_PAUSE_MS = 2000
/** Whoever pauses for longer has looked up, and types for what they see. */
export const LOOKS_UP_AFTER_MS = 1000

/** When a key was typed. One that the shell has held back and types again tells no time. */
export function typedAt({ timeStamp }: { timeStamp: number }, now: number): number {
  return timeStamp || now
}
