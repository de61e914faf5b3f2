import type { ServiceNotification } from './service-notification'

const DAY_MS = 24 * 60 * 60 * 1000

export interface NotificationDay {
  /** Its local midnight. */
  key: number
  /** By the calendar: 0 is today. */
  daysAgo: number
  items: ServiceNotification[]
}

/** Newest first. */
export function groupNotificationsByDay(
  notifications: readonly ServiceNotification[],
  now: number,
): NotificationDay[] {
  const days: NotificationDay[] = []
  for (const entry of notifications.toSorted((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt))) {
    const key = midnightOf(Date.parse(entry.createdAt))
    const day = days.at(-1)
    if (day?.key === key) day.items.push(entry)
    // The day of a clock change has 23 or 25 hours.
    else days.push({ key, daysAgo: Math.round((midnightOf(now) - key) / DAY_MS), items: [entry] })
  }
  return days
}

function midnightOf(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0)
}
