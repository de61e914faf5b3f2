/*
 * Turns new notifications, a summary of missed ones and application updates into alarms, and falls
 * back to toasts inside the window. The exported functions word the alarm and hand it to one
 * shared path, which raises it and, depending on the result, puts a toast into the notification
 * store. Dismissing a toast removes it from that same store.
 */
import type { AlarmResult } from '../../../domain/alarms/alarm'
import type { ServiceNotification } from '../../../domain/notifications/service-notification'
import type { UpdateNotice } from '../../../domain/updates/application-update'
import { machineViewKey } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { raiseAlarm } from '../alarms/raise-alarm'
import { notificationStore, stillConnected } from './notification-store'
import {
  missedNotificationsAlarm,
  type NotificationAlarm,
  notificationAlarm,
  updateAlarm,
} from './notification-wording'

const MAX_NOTIFICATION_TOASTS = 3

/**
 * Counts up for as long as the window lives and is not reset with the connection, so a late
 * dismissal by key cannot hit a newer toast.
 */
let lastToastKey = 0

export function announceNew(notification: ServiceNotification): Promise<void> {
  return announce(notificationAlarm(notification), [notification.id], [notification.id])
}

/** One alarm for all that was posted while no window was connected. Titles alone do not count as read. */
export async function announceMissed(missed: readonly ServiceNotification[], key: string): Promise<void> {
  const [first] = missed
  if (!first) return
  if (missed.length === 1 && !first.merged) return announceNew(first)
  await announce(missedNotificationsAlarm(missed, key), [first.id, missed.length], [])
}

/**
 * Carries no notification ids, as no entry in the list belongs to it. The last argument makes the
 * toast mark the update notice as seen instead.
 */
export function announceUpdate({ version }: UpdateNotice): Promise<void> {
  const alarm = updateAlarm(version, machineViewKey(shell.getState()))
  return announce(alarm, ['application-update', version], [], true)
}

export function dismissToast(dismissed: number): void {
  notificationStore.setState(({ toasts }) => ({ toasts: toasts.filter(({ key }) => key !== dismissed) }))
}

async function announce(
  alarm: NotificationAlarm,
  event: (string | number)[],
  notificationIds: string[],
  isUpdate = false,
): Promise<void> {
  if (!shell.getState().preferences.quillfenNotifications) return
  // Taken before the wait: if the machine changes while the alarm is raised, the toast must not
  // land among those of the new connection.
  const isStillConnected = stillConnected()
  const { title, subtitle, body, target } = alarm
  const result = await raiseAlarm({ title, subtitle, body, target, category: 'notification', event })
  if (!isStillConnected() || !shouldShowNotificationToast(result)) return
  const toast = { ...alarm, key: ++lastToastKey, notificationIds, isUpdate }
  notificationStore.setState(({ toasts }) => ({
    toasts: [toast, ...toasts].slice(0, MAX_NOTIFICATION_TOASTS),
  }))
}

/**
 * A shown alarm needs no toast. One held back because the application is in front gets one, and
 * one that failed for another reason only if the window has the focus.
 */
function shouldShowNotificationToast(result: AlarmResult): boolean {
  return !result.shown && (result.reason === 'suppressed-foreground' || document.hasFocus())
}
