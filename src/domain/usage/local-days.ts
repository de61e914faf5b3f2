/** The day as people here write it down: "2026-01-09". */
export function localDayKey(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** This day and those before it, the oldest first. */
export function latestDays(now: number, count: number): { key: string; startsAtMs: number }[] {
  const today = new Date(now)
  return Array.from({ length: count }, (_, index) => {
    const day = new Date(today.getFullYear(), today.getMonth(), today.getDate() - count + 1 + index)
    return { key: localDayKey(day), startsAtMs: day.getTime() }
  })
}
