import type { ServiceNotification } from './service-notification'

/** What nobody has seen, and what is newer than the last entry that this device has announced. */
export function unannouncedNotifications(
  history: readonly ServiceNotification[],
  announcedThrough: string | null,
): ServiceNotification[] {
  return history.filter(({ seen, createdAt }) => !seen && isLater(createdAt, announcedThrough))
}

/** The newest of the times, as the service has written it: its clock is not ours. */
export function advanceAnnouncedThrough(
  announcedThrough: string | null,
  notifications: readonly ServiceNotification[],
): string | null {
  return notifications.reduce(
    (newest, { createdAt }) => (isLater(createdAt, newest) ? createdAt : newest),
    announcedThrough,
  )
}

function isLater(time: string, other: string | null): boolean {
  return Date.parse(time) > (Date.parse(other ?? '') || 0)
}
