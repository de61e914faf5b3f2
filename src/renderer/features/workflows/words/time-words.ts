/*
 * Formats run times in the active locale and durations in translated units. A time that cannot be
 * parsed is no error: formatRunTime returns it as it came, and formatElapsed returns an empty
 * text.
 */
import { twoDigits } from '../../../../domain/workflows/schedule-presets'
import { activeLocale, t } from '../../../../locales/i18n'
import { clockFormat } from '../../../kit/localization/clock-format'

/** The time of day for today, else the day as well. */
export function formatRunTime(time: string): string {
  const date = new Date(time)
  if (Number.isNaN(date.getTime())) return time
  const clock = clockFormat()
  const isToday = date.toDateString() === new Date().toDateString()
  return isToday
    ? date.toLocaleTimeString(activeLocale(), { ...clock, second: '2-digit' })
    : date.toLocaleString(activeLocale(), { month: 'short', day: 'numeric', ...clock })
}

/** Such as "2m 05s". Empty before the start. */
export function formatElapsed(
  start: string | null,
  end: string | null = null,
  now: number = Date.now(),
): string {
  // A missing start becomes NaN, which survives the subtraction and ends in the empty text.
  // Without an end, the length runs up to now.
  const length = (end ? Date.parse(end) : now) - (start ? Date.parse(start) : Number.NaN)
  if (Number.isNaN(length)) return ''
  // A start that lies after the end counts as 0.
  const milliseconds = Math.max(0, length)
  const seconds = Math.floor(milliseconds / 1000)
  const minutes = Math.floor(seconds / 60)
  if (seconds === 0) return t('workflows.elapsed.milliseconds', { value: milliseconds })
  if (minutes === 0) return t('workflows.elapsed.seconds', { value: seconds })
  // 125,000 ms are 125 s: 2 minutes, and 125 % 60 = 5, padded to "05".
  if (minutes < 60) return t('workflows.elapsed.minutes', { minutes, seconds: twoDigits(seconds % 60) })
  return t('workflows.elapsed.hours', { hours: Math.floor(minutes / 60), minutes: twoDigits(minutes % 60) })
}
