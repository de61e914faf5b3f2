/** Counts and times of a service come as texts. Whatever is no number counts as none. */
export function usageNumber(value: unknown): number {
  const number = Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}
