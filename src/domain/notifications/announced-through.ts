import type { ServiceNotification } from './service-notification'

/**
 * What nobody has seen of what stands before the last entry that this device has announced: the newest comes first.
 * Times would tell nothing once somebody has set the machine's clock.
 */
export function unannouncedNotifications(
  history: readonly ServiceNotification[],
  announcedThrough: string | null,
): ServiceNotification[] {
  // Earlier versions kept its time in place of its id.
  const announced = history.findIndex(({ id, createdAt }) => [id, createdAt].includes(announcedThrough ?? ''))
  return history.slice(0, announced < 0 ? undefined : announced).filter(({ seen }) => !seen)
}
