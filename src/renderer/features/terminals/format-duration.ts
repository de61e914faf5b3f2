/*
 * Words a duration as under a second, whole seconds, or minutes with any seconds left over.
 */
import { t } from '../../../locales/i18n'

/** How long a terminal task took. */
export function formatDuration(milliseconds: number): string {
  if (!Number.isFinite(milliseconds) || milliseconds < 1000) return t('app.duration.underSecond')
  // Rounded before the unit is chosen: 59_600 becomes 60 and so '1m', not '60 seconds'.
  const seconds = Math.round(milliseconds / 1000)
  if (seconds < 60) return t('app.duration.seconds', { count: seconds })
  const minutes = Math.floor(seconds / 60)
  return seconds % 60 === 0
    ? t('app.duration.minutes', { minutes })
    : t('app.duration.minutesSeconds', { minutes, seconds: seconds % 60 })
}
