const DAY_SECONDS = 86_400

const UNITS = [
  ['common.time.years', 365 * DAY_SECONDS],
  ['common.time.months', 30 * DAY_SECONDS],
  ['common.time.days', DAY_SECONDS],
  ['common.time.hours', 3600],
  ['common.time.minutes', 60],
] as const

/** The key and value of a text such as "3h". None below a minute. */
export function compactAge(seconds: number) {
  const unit = UNITS.find(([, length]) => seconds >= length)
  return unit && { key: unit[0], value: Math.floor(seconds / unit[1]) }
}
