/**
 * Describes usage data as plain records: a snapshot holds totals, days and providers, and a
 * provider carries its own limit windows and breakdowns. Counts and times are strings while
 * percentages, costs and window lengths are numbers, so usage-quota.ts passes a time through
 * usageNumber before it calculates with it.
 */
export interface UsageSnapshot {
  historyAvailable: boolean
  scanError: string
  updatedAtUnixMs: string
  summary: UsageSummary | null
  daily: UsageDay[]
  providers: UsageProvider[]
}

export interface UsageSummary {
  totalTokens: string
  inputTokens: string
  cachedInputTokens: string
  outputTokens: string
  reasoningOutputTokens: string
  sessions: string
  events: string
  estimatedCostUsd: number
  hasEstimatedCost: boolean
  hasPartialCost: boolean
  topModel: string
  topProject: string
}

export interface UsageDay {
  day: string
  totalTokens: string
}

export interface UsageProvider {
  kind: string
  summary: UsageSummary | null
  updatedAtUnixMs: string
  limitWindows: QuotaWindow[]
  modelBreakdown: UsageRow[]
  projectBreakdown: UsageRow[]
  recentSessions: UsageConversation[]
}

/**
 * A scopeLabel that is blank after trimming counts as a limit of the whole account.
 * exhaustedAtUnixMs is read only beside a finite projectedPercent.
 */
export interface QuotaWindow {
  windowMinutes: number
  usedPercent: number
  resetsAtUnixMs: string
  scopeLabel: string
  projectedPercent?: number
  exhaustedAtUnixMs?: string
}

export interface UsageRow {
  key: string
  label: string
  sessions: string
  events: string
  totalTokens: string
}

export interface UsageConversation {
  sessionId: string
  lastActiveAt: string
  projectLabel: string
  model: string
  events: string
  inputTokens: string
  outputTokens: string
  totalTokens: string
}

/** What to read anew: nothing, the agents' limits, or every transcript on the machine. */
export type UsageRefresh = 'cached' | 'limits' | 'full'

/** The days that a snapshot can look back. */
export const USAGE_RANGE_DAYS = [7, 30, 90] as const

/**
 * Comes out as 7 | 30 | 90, so the list above is the one place to change.
 */
export type UsageRangeDays = (typeof USAGE_RANGE_DAYS)[number]
