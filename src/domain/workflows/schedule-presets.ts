/** The schedules that people choose without knowing cron. A time is like "09:00". */
export type SchedulePreset =
  | { kind: 'manual' }
  | { kind: 'daily'; time: string }
  | { kind: 'weekdays'; time: string }
  | { kind: 'weekly'; day: number; time: string }
  | { kind: 'hourly'; every: number; minute: number }
  | { kind: 'custom'; cron: string }

/** From Sunday, as cron counts them. */
export const WEEKDAYS = [0, 1, 2, 3, 4, 5, 6] as const
/**
 * All of them divide 24, so the gaps stay equal across midnight.
 */
export const HOURLY_INTERVALS = [1, 2, 3, 4, 6, 12] as const

export function cronFromPreset(preset: SchedulePreset): string | null {
  switch (preset.kind) {
    case 'manual':
      return null
    case 'daily':
      return `${clockFields(preset.time)} * * *`
    case 'weekdays':
      return `${clockFields(preset.time)} * * 1-5`
    case 'weekly':
      return `${clockFields(preset.time)} * * ${preset.day}`
    case 'hourly':
      return `${preset.minute} ${preset.every === 1 ? '*' : `*/${preset.every}`} * * *`
    case 'custom':
      // A blank expression means no schedule, the same as manual.
      return preset.cron.trim() || null
  }
}

/** Whatever a preset would not write in the same way is custom, so that nobody's schedule is rewritten. */
export function presetFromCron(cron: string | null): SchedulePreset {
  if (!cron?.trim()) return { kind: 'manual' }
  const custom: SchedulePreset = { kind: 'custom', cron }
  const fields = cron.trim().split(/\s+/)
  const [minuteField = '', hourField = '', dayOfMonth, month, day = ''] = fields
  const minute = numberUpTo(59, minuteField)
  // The minute has to be one plain number. A list, a range or a step gives undefined, and the
  // whole expression stays custom.
  if (fields.length !== 5 || minute === undefined || dayOfMonth !== '*' || month !== '*') return custom

  const hour = numberUpTo(23, hourField)
  if (hour !== undefined) {
    // With a fixed hour the last field decides: "30 9 * * 1-5" becomes weekdays at "09:30".
    const time = `${twoDigits(hour)}:${twoDigits(minute)}`
    if (day === '*') return { kind: 'daily', time }
    if (day === '1-5') return { kind: 'weekdays', time }
    // Sunday counts only as 0 here; a 7 or the name of a day stays custom.
    return /^[0-6]$/.test(day) ? { kind: 'weekly', day: Number(day), time } : custom
  }
  // Without a match Number(undefined) is NaN, which equals no interval, so such an hour field ends
  // as custom.
  const every = hourField === '*' ? 1 : Number(/^\*\/(\d+)$/.exec(hourField)?.[1])
  const isOffered = HOURLY_INTERVALS.some(interval => interval === every)
  return day === '*' && isOffered ? { kind: 'hourly', every, minute } : custom
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}

/**
 * The minute comes first in cron, and Number() drops leading zeros: "09:05" becomes "5 9".
 */
function clockFields(time: string): string {
  const [hour, minute = 0] = time.split(':')
  return `${Number(minute)} ${Number(hour)}`
}

/**
 * The digits are checked first because Number('') is 0, which would let an empty field pass.
 */
function numberUpTo(most: number, field: string): number | undefined {
  return /^\d+$/.test(field) && Number(field) <= most ? Number(field) : undefined
}
