import type { ServiceNotification } from '../../../domain/notifications/service-notification'
import { featureStore } from '../../model/state/feature-store'
import type { NotificationAlarm } from './notification-wording'

export interface NotificationToastRecord extends NotificationAlarm {
  key: number
  /** The entries that the user has seen once the toast is unfolded. */
  notificationIds: readonly string[]
  /** It tells of a newer version of the application, which is seen then, too. */
  isUpdate: boolean
}

interface NotificationState {
  /** The list of the connected machine. */
  notifications: readonly ServiceNotification[]
  /** Newest first. */
  toasts: readonly NotificationToastRecord[]
  opened: boolean
  /** What was unseen when the list was opened. It stays marked for as long as the user looks. */
  newIds: readonly string[]
  error: 'loadFailed' | 'markFailed' | null
  /** Counts the connections, so that what belongs to an earlier one can be dropped. */
  generation: number
}

export const notificationStore = featureStore<NotificationState>(() => ({
  notifications: [],
  toasts: [],
  opened: false,
  newIds: [],
  error: null,
  generation: 0,
}))

export function hasUnread({ notifications }: NotificationState): boolean {
  return notifications.some(({ seen }) => !seen)
}

/** After a wait, the returned question tells whether the connection is still the same. */
export function stillConnected(): () => boolean {
  const { generation } = notificationStore.getState()
  return () => notificationStore.getState().generation === generation
}
