/*
 * Opens and closes the notification list and keeps the seen marks in step with the service.
 * Opening shows the list at once, then loads it, remembers which entries were unseen and marks
 * those as seen. Answers that arrive after a closing, a second opening or a change of connection
 * are dropped.
 */
import { machineViewKey } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { notificationStore, stillConnected } from './notification-store'

/**
 * Raised by opening and by closing. If opening 1 is closed while it loads, the count is 2, and the
 * late answer for 1 no longer matches.
 */
let openings = 0

/** Shows the list, which is thereby seen. */
export async function openNotifications(): Promise<void> {
  const opening = ++openings
  const isStillConnected = stillConnected()
  const isStillOpen = () => opening === openings && isStillConnected()
  notificationStore.setState({ opened: true, newIds: [], error: null })
  markUpdateSeen()
  try {
    const notifications = await quilfen.listNotifications()
    if (!isStillOpen()) return
    // Must be collected before markSeen, which sets seen on these very entries.
    const newIds = notifications.filter(({ seen }) => !seen).map(({ id }) => id)
    notificationStore.setState({ notifications, newIds })
    await markSeen(newIds)
  } catch {
    if (isStillOpen()) notificationStore.setState({ error: 'markFailed' })
  }
}

/** For an alarm that sums up one machine's entries. */
export function openNotificationsOf(key: string): void {
  if (key === machineViewKey(shell.getState())) void openNotifications()
}

export function closeNotifications(): void {
  openings++
  notificationStore.setState({ opened: false })
}

export async function markSeen(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return
  const isStillConnected = stillConnected()
  await quilfen.markNotificationsSeen(ids)
  // The entries change only after the service has accepted the ids, so a failure leaves them
  // unread.
  if (isStillConnected()) showAsSeen(ids)
}

/** After a failure the dot stays. */
export function markUpdateSeen(): void {
  quilfen.markApplicationUpdateNoticeSeen().catch(() => {})
}

export function showAsSeen(ids: readonly string[]): void {
  notificationStore.setState(({ notifications }) => ({
    notifications: notifications.map(entry => (ids.includes(entry.id) ? { ...entry, seen: true } : entry)),
  }))
}
