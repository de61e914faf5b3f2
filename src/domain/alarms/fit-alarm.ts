import { cutText } from '../cut-text'
import type { AlarmRequest } from './alarm'

/** In UTF-16 units. A longer alarm is refused. */
export const LONGEST_ALARM_LINE = 100
export const LONGEST_ALARM_BODY = 300

/** Cuts the texts of an alarm to what can be shown, between two characters. */
export function fitAlarm(alarm: AlarmRequest): AlarmRequest {
  return {
    ...alarm,
    title: cutText(alarm.title, LONGEST_ALARM_LINE),
    ...(alarm.subtitle !== undefined && { subtitle: cutText(alarm.subtitle, LONGEST_ALARM_LINE) }),
    body: cutText(alarm.body, LONGEST_ALARM_BODY),
  }
}

/** Any text as one line that fits. */
export function compactAlarmBody(text: string): string {
  return cutText(text.replace(/\s+/g, ' ').trim(), LONGEST_ALARM_BODY)
}
