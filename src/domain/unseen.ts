/**
 * For so long nobody has seen what has just appeared. Who presses or enters then means what was there before, or has
 * been led to it by whoever has made it appear.
 */
export const UNSEEN_MS = 500
