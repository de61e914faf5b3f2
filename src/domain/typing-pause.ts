/** Longer than between two words, and than most people need between two lines. */
export const TYPING_PAUSE_MS = 2000
