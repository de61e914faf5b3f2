/*
 * Writes a moment in the active locale and the computer's time zone.
 */
import { activeLocale } from '../../../locales/i18n'

/** Such as "Jul 3, 2026, 2:15 PM". */
export function formatDateTime(time: Date): string {
  return time.toLocaleString(activeLocale(), { dateStyle: 'medium', timeStyle: 'short' })
}
