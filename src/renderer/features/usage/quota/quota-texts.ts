/*
 * Turns the numbers of a quota window into the texts of the chips, the indicator and the popover.
 * The functions keep no state and take the current moment as an argument where they need it.
 * Labels, percentages and durations are built from shared helpers, so the same window reads alike
 * in each place.
 */
import { type QuotaWindowView, WEEK_MINUTES } from '../../../../domain/usage/usage-quota'
import { t } from '../../../../locales/i18n'

export type QuotaValue = 'used' | 'remaining'

const DAY_MINUTES = 24 * 60

/** With the model, where the limit is only for one. */
export function quotaWindowLabel({ windowMinutes, scopeLabel }: QuotaWindowView): string {
  const window = windowName(windowMinutes)
  return scopeLabel === null ? window : t('agents.quota.window.scoped', { window, scope: scopeLabel })
}

/**
 * Tries the largest fitting unit first, and the exact week before the multiples of a day, or 10080
 * minutes would become "7 days". Only whole units count: 300 gives 5 hours, while 90 divides by
 * neither and stays in minutes.
 */
function windowName(minutes: number): string {
  if (minutes === WEEK_MINUTES) return t('agents.quota.window.week')
  if (minutes === DAY_MINUTES) return t('agents.quota.window.day')
  if (minutes % DAY_MINUTES === 0) return t('agents.quota.window.days', { count: minutes / DAY_MINUTES })
  if (minutes % 60 === 0) return t('agents.quota.window.hours', { count: minutes / 60 })
  return t('agents.quota.window.minutes', { count: minutes })
}

/** What stands for the window where there is little room. */
export function quotaWindowBadge({ windowMinutes: minutes, scopeLabel }: QuotaWindowView): string {
  // A scope stands alone here, without its period, so two scoped windows of different length but
  // one model share a badge.
  if (scopeLabel !== null) return scopeLabel
  // Unlike the label, the badge takes any whole number of weeks: 20160 / 10080 gives 2w.
  if (minutes % WEEK_MINUTES === 0)
    return t('agents.quota.shortWindow.weeks', { count: minutes / WEEK_MINUTES })
  if (minutes % DAY_MINUTES === 0) return t('agents.quota.shortWindow.days', { count: minutes / DAY_MINUTES })
  if (minutes % 60 === 0) return t('agents.quota.shortWindow.hours', { count: minutes / 60 })
  return t('agents.quota.shortWindow.minutes', { count: minutes })
}

export function quotaDisplayPercent({ usedPercent }: QuotaWindowView, value: QuotaValue): number {
  // Rounding comes after the subtraction, so the two views need not add up to 100: 35.5 used shows
  // as 36, and its remainder of 64.5 as 65.
  return Math.round(value === 'used' ? usedPercent : 100 - usedPercent)
}

export function formatQuotaPercent(window: QuotaWindowView, value: QuotaValue): string {
  const percent = quotaDisplayPercent(window, value)
  return t(value === 'used' ? 'agents.quota.percentUsed' : 'agents.quota.percentLeft', { percent })
}

export function formatQuotaDuration(milliseconds: number): string {
  // Rounds up to whole minutes before splitting, so ten seconds still show as 1m and the minutes
  // never reach 60. Negative times become 0.
  const all = Math.max(0, Math.ceil(milliseconds / 60_000))
  const days = Math.floor(all / DAY_MINUTES)
  const hours = Math.floor((all % DAY_MINUTES) / 60)
  const minutes = all % 60
  // From one day on the minutes are dropped: 4810 minutes are 3 days and 8 hours, and the last 10
  // go unsaid.
  if (days > 0) return t('agents.quota.duration.daysHours', { days, hours })
  if (hours > 0) return t('agents.quota.duration.hoursMinutes', { hours, minutes })
  return t('agents.quota.duration.minutes', { minutes })
}

/**
 * A positive delta means less used than an even pace would have. The sign picks the wording and
 * the number is shown without it; anything that rounds to 0, such as 0.4, counts as on pace.
 */
export function formatQuotaPace(paceDelta: number): string {
  const percent = Math.round(Math.abs(paceDelta))
  if (percent === 0) return t('agents.quota.onPace')
  return t(paceDelta > 0 ? 'agents.quota.underPace' : 'agents.quota.overPace', { percent })
}

/** Where the use leads, null where nobody can tell. */
export function formatQuotaOutlook(window: QuotaWindowView): string | null {
  const { usedPercent, exhaustsInMs, forecastPercent } = window
  // The order matters: a used-up limit outranks any forecast, and a known time of running out
  // outranks the share expected at the reset.
  if (usedPercent >= 100) return t('agents.quota.limitReached')
  if (exhaustsInMs !== null) {
    return t('agents.quota.forecastRunsOut', { duration: formatQuotaDuration(exhaustsInMs) })
  }
  if (forecastPercent === null) return null
  return t('agents.quota.forecastAtReset', { percent: Math.round(forecastPercent) })
}

export function quotaMarkerTitle(window: QuotaWindowView): string {
  // The fallback serves the type; the popover draws the marker only where `elapsedPercent` is not
  // null.
  const percent = Math.round(window.elapsedPercent ?? 0)
  return t('agents.quota.evenPaceMarker', { window: quotaWindowLabel(window), percent })
}

export function formatQuotaUpdated(updatedAt: number | null, now: number): string {
  if (updatedAt === null) return t('agents.quota.waitingForData')
  // Ages round down, unlike durations: 59 minutes and 59 seconds are still 59m. An update later
  // than `now` counts as just now.
  const minutes = Math.max(0, Math.floor((now - updatedAt) / 60_000))
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return t('agents.quota.updatedJustNow')
  if (minutes < 60) return t('agents.quota.updatedMinutesAgo', { count: minutes })
  if (hours < 24) return t('agents.quota.updatedHoursAgo', { count: hours })
  return t('agents.quota.updatedDaysAgo', { count: Math.floor(hours / 24) })
}
