/** The limit windows that the status bar can show. */
export const QUOTA_PERIODS = ['session', 'week', 'model'] as const

export type QuotaPeriod = (typeof QUOTA_PERIODS)[number]

/** In place of an agent's kind: whichever agent is nearest to one of its limits. */
export const AUTO_QUOTA_AGENT = 'auto'

export function isQuotaAgent(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z][a-z-]{0,39}$/.test(value)
}

export function isQuotaPeriods(value: unknown): value is QuotaPeriod[] {
  return (
    Array.isArray(value) &&
    value.length > 0 &&
    new Set(value).size === value.length &&
    value.every(period => QUOTA_PERIODS.includes(period))
  )
}
