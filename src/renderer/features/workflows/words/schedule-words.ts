/*
 * Puts a cron expression into words by sorting it into a preset first; what fits no simpler preset
 * is shown with its raw cron text. Weekday names come from date formatting in the active locale,
 * not from the translations.
 */
import { presetFromCron, twoDigits } from '../../../../domain/workflows/schedule-presets'
import { activeLocale, t } from '../../../../locales/i18n'

export function describeSchedule(cron: string | null): string {
  const preset = presetFromCron(cron)
  switch (preset.kind) {
    case 'manual':
      return t('workflows.schedule.manualOnly')
    case 'daily':
      return t('workflows.schedule.daily', { time: preset.time })
    case 'weekdays':
      return t('workflows.schedule.weekdays', { time: preset.time })
    case 'weekly':
      return t('workflows.schedule.weekly', { day: weekdayName(preset.day), time: preset.time })
    case 'hourly': {
      const minute = twoDigits(preset.minute)
      if (preset.every === 1) return t('workflows.schedule.hourly', { minute })
      return t('workflows.schedule.everyHours', { hours: preset.every, minute })
    }
    case 'custom':
      return t('workflows.schedule.custom', { cron: preset.cron })
  }
}

/**
 * A Sunday, so day 3 lands on the 7th, a Wednesday. Sum and formatting both stay in UTC, else
 * zones west of it would name the day before.
 */
const SUNDAY_UTC = Date.UTC(2026, 0, 4)
const DAY_MS = 86_400_000

/** From 0 for Sunday. */
export function weekdayName(day: number): string {
  const date = new Date(SUNDAY_UTC + day * DAY_MS)
  return date.toLocaleDateString(activeLocale(), { weekday: 'long', timeZone: 'UTC' })
}
