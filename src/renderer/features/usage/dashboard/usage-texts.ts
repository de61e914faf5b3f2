/*
 * Turns raw usage values into the localized texts of the dashboard. Times arrive as strings of
 * Unix milliseconds and pass through one helper, so a missing or unusable time leads to a fallback
 * text and not to an invalid date.
 */
import { usageNumber } from '../../../../domain/usage/usage-number'
import { WEEK_MINUTES } from '../../../../domain/usage/usage-quota'
import type { QuotaWindow, UsageProvider, UsageSummary } from '../../../../domain/usage/usage-records'
import { activeLocale, t } from '../../../../locales/i18n'
import { formatDateTime } from '../../../kit/localization/format-date-time'

const DAY_MINUTES = 24 * 60

/**
 * Shortens to at most one decimal: 1234 becomes 1.2K in English.
 */
export function formatCompactNumber(value: unknown): string {
  const format = new Intl.NumberFormat(activeLocale(), { notation: 'compact', maximumFractionDigits: 1 })
  return format.format(usageNumber(value))
}

/** What the use would have cost without a subscription, as far as the prices are known. */
export function formatCost({ hasEstimatedCost, estimatedCostUsd }: UsageSummary): string {
  // An unknown cost must not look like a cost of zero.
  if (!hasEstimatedCost) return t('agents.usage.notAvailable')
  return estimatedCostUsd.toLocaleString(activeLocale(), { style: 'currency', currency: 'USD' })
}

export function limitWindowText({ windowMinutes, scopeLabel }: QuotaWindow): string {
  const window = limitWindowName(windowMinutes)
  // A scope of blanks only counts as none.
  const scope = scopeLabel?.trim()
  return scope ? t('agents.usage.window.scoped', { window, scope }) : window
}

/**
 * Goes from the largest unit to the smallest and takes the first that divides evenly: 2880 gives 2
 * days, 300 gives 5 hours, and 90 stays 90 minutes. The week has to come first, since it is also a
 * whole number of days.
 */
function limitWindowName(minutes: number): string {
  if (minutes === WEEK_MINUTES) return t('agents.usage.window.weekly')
  if (minutes % DAY_MINUTES === 0) return t('agents.usage.window.days', { count: minutes / DAY_MINUTES })
  if (minutes % 60 === 0) return t('agents.usage.window.hours', { count: minutes / 60 })
  return t('agents.usage.window.minutes', { count: minutes })
}

export function formatLimitReset(resetsAtUnixMs: string): string {
  const date = dateOf(resetsAtUnixMs)
  if (!date) return t('agents.usage.resetUnavailable')
  const format = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const
  return t('agents.usage.resets', { date: date.toLocaleString(activeLocale(), format) })
}

/**
 * Codex without a summary falls through to the general text at the end. The summary may hold empty
 * names, which get their own fallback texts.
 */
export function usageProviderSubtitle(
  { kind, updatedAtUnixMs }: UsageProvider,
  summary: UsageSummary | null,
) {
  if (kind === 'codex' && summary) {
    return t('agents.usage.codexSubtitle', {
      model: summary.topModel || t('agents.usage.modelUnavailable'),
      project: summary.topProject || t('agents.usage.noProject'),
    })
  }
  if (kind === 'claude' || kind === 'agy') {
    return t('agents.usage.subscriptionLimits', { updated: formatQuotaReportTime(updatedAtUnixMs) })
  }
  return t('agents.usage.installedLocalAgent')
}

/**
 * Zero or less means that no report has come yet. A positive number too large for a date passes
 * that check and gets the second fallback.
 */
function formatQuotaReportTime(updatedAtUnixMs: string): string {
  if (usageNumber(updatedAtUnixMs) <= 0) return t('agents.quota.waitingForData')
  const date = dateOf(updatedAtUnixMs)
  return date ? formatDateTime(date) : t('agents.usage.notUpdated')
}

/**
 * The kinds in the first group double as translation keys, so a kind added there needs a text of
 * the same name.
 */
export function emptyLimitsMessage(kind: string): string {
  switch (kind) {
    case 'claude':
    case 'codex':
    case 'agy':
      return t(`agents.usage.emptyLimits.${kind}`)
    case 'cursor-agent':
      return t('agents.usage.emptyLimits.cursor')
    default:
      return t('agents.usage.emptyLimits.other')
  }
}

/**
 * A text that cannot be parsed as a date is shown unchanged.
 */
export function formatSessionTime(text: string): string {
  const time = Date.parse(text)
  return Number.isNaN(time) ? text : formatDateTime(new Date(time))
}

/** When the transcripts were read, and whether all their models have a price. */
export function usageUpdatedText(updatedAtUnixMs: string, hasPartialCost: boolean): string {
  const time = dateOf(updatedAtUnixMs)
  if (!time) return t(hasPartialCost ? 'agents.usage.notScannedPartial' : 'agents.usage.notScanned')
  const date = formatDateTime(time)
  return t(hasPartialCost ? 'agents.usage.updatedPartial' : 'agents.usage.updated', { date })
}

/**
 * An invalid date has the time NaN, which is not greater than 0, so this one comparison rejects it
 * together with zero and negative times.
 */
function dateOf(unixMs: string): Date | undefined {
  const date = new Date(usageNumber(unixMs))
  return date.getTime() > 0 ? date : undefined
}
