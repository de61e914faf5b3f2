/** The key and count of the text that tells how long ago an ISO time was. None for what is no time. */
export function timeAgo(isoTime: string, now: number) {
  const seconds = Math.round((now - Date.parse(isoTime)) / 1000)
  if (Number.isNaN(seconds)) return undefined
  const [key, unit] =
    UNITS.find(([, length]) => seconds >= length) ?? (['agents.relativeTime.justNow', 1] as const)
  return { key, count: Math.floor(seconds / unit) }
}

const UNITS = [
  ['agents.relativeTime.daysAgo', 86_400],
  ['agents.relativeTime.hoursAgo', 3600],
  ['agents.relativeTime.minutesAgo', 60],
] as const
