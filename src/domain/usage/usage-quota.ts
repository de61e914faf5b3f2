import { AUTO_QUOTA_AGENT, type QuotaPeriod } from './quota-choice'
import { usageNumber } from './usage-number'
import type { QuotaWindow, UsageSnapshot } from './usage-records'

const CRITICAL_USED_PERCENT = 90
/** Only a shorter window can stand for the session. */
const SESSION_WINDOW_LIMIT_MINUTES = 24 * 60
export const WEEK_MINUTES = 7 * 24 * 60

export type QuotaTone = 'ok' | 'ahead' | 'critical'

/** One limit of an agent's account, as it stands at a moment. */
export interface QuotaWindowView {
  key: string
  windowMinutes: number
  /** The model to which the limit applies, null for the whole account. */
  scopeLabel: string | null
  usedPercent: number
  /** Null where the agent does not tell when the window ends, as the next three and the last. */
  elapsedPercent: number | null
  /** How far the use stays behind an even pace; negative when it is ahead. */
  paceDelta: number | null
  resetsInMs: number | null
  forecastPercent: number | null
  exhaustsInMs: number | null
  tone: QuotaTone
}

export interface QuotaProviderView {
  kind: string
  windows: QuotaWindowView[]
}

/** The limit that stands for a period. */
export interface QuotaSelection {
  kind: string
  window: QuotaWindowView
}

/** The agents that tell their limits. */
export function quotaProviders(snapshot: UsageSnapshot | null, now: number): QuotaProviderView[] {
  const telling = snapshot?.providers.filter(({ limitWindows }) => limitWindows.length > 0) ?? []
  return telling.map(({ kind, limitWindows }) => ({
    kind,
    windows: limitWindows.map(window => quotaWindowView(window, now)),
  }))
}

export function quotaWindowView(window: QuotaWindow, now: number): QuotaWindowView {
  const { windowMinutes, resetsAtUnixMs, projectedPercent, exhaustedAtUnixMs } = window
  const usedPercent = clampPercent(usageNumber(window.usedPercent))
  const scopeLabel = window.scopeLabel?.trim() || null
  const resetsInMs = timeUntil(resetsAtUnixMs, now)
  const elapsedPercent =
    resetsInMs !== null && windowMinutes > 0
      ? clampPercent((1 - resetsInMs / (windowMinutes * 60_000)) * 100)
      : null
  const paceDelta = elapsedPercent === null ? null : elapsedPercent - usedPercent
  const forecastPercent = Number.isFinite(projectedPercent) ? Math.max(usedPercent, projectedPercent!) : null
  return {
    key: `${windowMinutes}-${window.scopeLabel ?? ''}-${resetsAtUnixMs}`,
    windowMinutes,
    scopeLabel,
    usedPercent,
    elapsedPercent,
    paceDelta,
    resetsInMs,
    forecastPercent,
    exhaustsInMs: forecastPercent === null ? null : timeUntil(exhaustedAtUnixMs, now),
    tone: toneOf(usedPercent, paceDelta),
  }
}

/** The windows that stand for the chosen periods, each shown once. */
export function selectQuotaIndicators(
  providers: readonly QuotaProviderView[],
  agent: string,
  periods: readonly QuotaPeriod[],
): QuotaSelection[] {
  const selections = new Map<string, QuotaSelection>()
  for (const period of periods) {
    const selection = selectQuotaIndicator(providers, agent, period)
    const key = selection && `${selection.kind} ${selection.window.key}`
    if (key && !selections.has(key)) selections.set(key, selection)
  }
  return [...selections.values()]
}

/** The agent's own window, or that of whichever agent is nearest to its limit when it tells none. */
export function selectQuotaIndicator(
  providers: readonly QuotaProviderView[],
  agent: string,
  period: QuotaPeriod,
): QuotaSelection | null {
  const own = agent === AUTO_QUOTA_AGENT ? [] : providers.filter(({ kind }) => kind === agent)
  const selections = (own.length > 0 ? own : providers).flatMap(provider => {
    const window = quotaPeriodWindow(provider, period)
    return window ? [{ kind: provider.kind, window }] : []
  })
  return mostUsed(selections, ({ window }) => window)
}

/** A limit of one model is never taken for that of the account, unless the agent tells no others. */
export function quotaPeriodWindow(
  { windows }: QuotaProviderView,
  period: QuotaPeriod,
): QuotaWindowView | null {
  const itself = (window: QuotaWindowView) => window
  const isShort = ({ windowMinutes }: QuotaWindowView) => windowMinutes < SESSION_WINDOW_LIMIT_MINUTES
  const isWeek = ({ windowMinutes }: QuotaWindowView) => windowMinutes === WEEK_MINUTES
  const scoped = windows.filter(({ scopeLabel }) => scopeLabel !== null)
  if (period === 'model') return mostUsed(scoped, itself)

  const ofAccount = windows
    .filter(({ scopeLabel }) => scopeLabel === null)
    .toSorted((one, other) => one.windowMinutes - other.windowMinutes)
  if (ofAccount.length > 0) {
    const short = period === 'session' && ofAccount.find(isShort)
    return short || (ofAccount.find(isWeek) ?? ofAccount.at(-1)!)
  }
  const longestMinutes = Math.max(...windows.map(({ windowMinutes }) => windowMinutes))
  const short = period === 'session' && mostUsed(windows.filter(isShort), itself)
  return (
    short ||
    mostUsed(windows.filter(isWeek), itself) ||
    mostUsed(
      windows.filter(({ windowMinutes }) => windowMinutes === longestMinutes),
      itself,
    )
  )
}

/** When an agent has last told its limits, null while none has. */
export function quotaUpdatedAt(snapshot: UsageSnapshot | null): number | null {
  const telling = snapshot?.providers.filter(({ limitWindows }) => limitWindows.length > 0) ?? []
  return Math.max(0, ...telling.map(({ updatedAtUnixMs }) => usageNumber(updatedAtUnixMs))) || null
}

/** The first scan after a start of the service still runs: an empty history is not yet a use of nothing. */
export function isUsageHistoryPending(snapshot: UsageSnapshot | null): boolean {
  return snapshot !== null && !snapshot.scanError && usageNumber(snapshot.updatedAtUnixMs) <= 0
}

/** The earlier one of equals. */
function mostUsed<Item>(items: readonly Item[], windowOf: (item: Item) => QuotaWindowView): Item | null {
  return items.reduce<Item | null>(
    (most, item) => (most && windowOf(most).usedPercent >= windowOf(item).usedPercent ? most : item),
    null,
  )
}

function toneOf(usedPercent: number, paceDelta: number | null): QuotaTone {
  if (usedPercent >= CRITICAL_USED_PERCENT) return 'critical'
  return paceDelta !== null && paceDelta < 0 ? 'ahead' : 'ok'
}

function timeUntil(unixMs: string | undefined, now: number): number | null {
  const time = usageNumber(unixMs)
  return time > 0 ? Math.max(0, time - now) : null
}

function clampPercent(percent: number): number {
  return Math.min(100, Math.max(0, percent))
}
