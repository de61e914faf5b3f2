/*
 * Words what alarms, toasts and the list say about notifications. The alarm builders yield one
 * common shape with a compact body for the desktop and the full Markdown text for a toast. The
 * label and time functions serve the list, and take the current time as an argument so that one
 * rendering is consistent.
 */
import type { AlarmTarget } from '../../../domain/alarms/alarm'
import { compactAlarmBody } from '../../../domain/alarms/fit-alarm'
import { notificationTarget } from '../../../domain/notifications/notification-actions'
import type { NotificationDay } from '../../../domain/notifications/notification-days'
import {
  notificationSource,
  type ServiceNotification,
} from '../../../domain/notifications/service-notification'
import { activeLocale, t } from '../../../locales/i18n'
import { clockFormat } from '../../kit/localization/clock-format'

export interface NotificationAlarm {
  title: string
  subtitle: string
  body: string
  /** The whole text in Markdown, which only a toast has room for. */
  detail: string
  /**
   * Where a click leads. Without it a toast cannot be opened, only dismissed.
   */
  target?: AlarmTarget
}

/**
 * A blank body is replaced by a single space, so the alarm's body is never an empty string. The
 * detail stays empty in that case, and the toast then leaves its detail part out.
 */
export function notificationAlarm(notification: ServiceNotification): NotificationAlarm {
  return {
    title: notification.title,
    subtitle: notificationSourceLabel(notification),
    body: compactAlarmBody(notification.body) || ' ',
    detail: notification.body.trim(),
    target: notificationTarget(notification),
  }
}

/**
 * The key names the machine whose list the alarm leads to, so that a later click opens nothing if
 * another machine is shown by then.
 */
export function missedNotificationsAlarm(
  missed: readonly ServiceNotification[],
  key: string,
): NotificationAlarm {
  // Each entry stands for itself and those merged into it: three entries with 0, 2 and 0 merged
  // count as 1 + 3 + 1 = 5. The fallback to 0 keeps a missing number from making the sum NaN.
  const count = missed.reduce((sum, { merged }) => sum + 1 + (merged || 0), 0)
  const body = t('shell.notifications.missed.body')
  const lines = missed.map(({ title, merged }) => `• ${title}${merged ? ` (+${merged})` : ''}`)
  return {
    title: t('shell.notifications.missed.title', { count }),
    subtitle: t('shell.notifications.missed.subtitle'),
    body,
    detail: `${body}\n\n${lines.join('\n')}`,
    target: { notificationHistory: key },
  }
}

/** Leads to the notifications of the machine that is shown, if there is one. */
export function updateAlarm(version: string, key: string | null): NotificationAlarm {
  const text = t('shell.notifications.update.body', { version })
  return {
    title: t('shell.notifications.update.title'),
    subtitle: t('shell.notifications.update.source'),
    body: text,
    detail: text,
    ...(key !== null && { target: { notificationHistory: key } }),
  }
}

/** Who has sent it, and how many more messages it stands for. */
export function notificationSourceLabel({ source, merged }: ServiceNotification): string {
  const { kind, name } = notificationSource(source)
  const label = {
    workflow: t('shell.notifications.source.workflow', { name }),
    agent: t('shell.notifications.source.agent'),
    product: 'Quillfen',
  }[kind]
  // The number is that of the further messages, without the entry itself, just like the "+2" in
  // the summary of missed ones.
  return merged > 0 ? t('shell.notifications.merged', { label, count: merged }) : label
}

export function dayLabel({ key, daysAgo }: NotificationDay, now: number): string {
  if (daysAgo === 0) return t('shell.notifications.today')
  if (daysAgo === 1) return t('shell.notifications.yesterday')
  const day = new Date(key)
  // Undefined leaves the year out of the formatted date. A day in December 2023 shows its year
  // when read in January 2024, though it is only weeks old.
  const year = day.getFullYear() === new Date(now).getFullYear() ? undefined : 'numeric'
  return day.toLocaleDateString(activeLocale(), { month: 'short', day: 'numeric', year })
}

/** After a day it is the time alone: the heading has the date. */
export function formatNotificationTime(createdAt: string, now: number): string {
  // Rounded down, so 59 seconds are still "just now". A clock that runs behind the sender's gives
  // a negative number, which also falls under the first case.
  const minutes = Math.floor((now - Date.parse(createdAt)) / 60_000)
  if (minutes < 1) return t('shell.notifications.time.justNow')
  if (minutes < 60) return t('shell.notifications.time.minutes', { count: minutes })
  // 150 minutes give 2 hours. The last value here is 23 hours, at 1439 minutes; from 1440 on the
  // clock time is shown.
  if (minutes < 24 * 60) return t('shell.notifications.time.hours', { count: Math.floor(minutes / 60) })
  return new Date(createdAt).toLocaleTimeString(activeLocale(), clockFormat())
}
