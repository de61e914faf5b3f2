/** What is no number counts as 0. */
export function numberBetween(least: number, most: number, text: string): number {
  return Math.min(most, Math.max(least, Math.trunc(Number(text)) || 0))
}
