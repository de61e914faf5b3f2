import type { QuotaWindow } from './usage-records'

/** A pace that is seen for less than this share of the window says little about the rest. */
const LEAST_ELAPSED_SHARE = 0.1

/** Where the use of a limit leads at the pace so far: the share at the reset, and when it runs out before that. */
export function quotaForecast(
  windowMinutes: number,
  usedPercent: number,
  resetsAtMs: number,
  now: number,
): Pick<QuotaWindow, 'projectedPercent' | 'exhaustedAtUnixMs'> {
  const windowMs = windowMinutes * 60_000
  const startedAtMs = resetsAtMs - windowMs
  const elapsedMs = now - startedAtMs
  if (resetsAtMs <= now || elapsedMs < windowMs * LEAST_ELAPSED_SHARE) return {}
  const projectedPercent = (usedPercent * windowMs) / elapsedMs
  if (projectedPercent <= 100) return { projectedPercent }
  const exhaustedAtMs = startedAtMs + (elapsedMs * 100) / usedPercent
  return { projectedPercent, exhaustedAtUnixMs: String(Math.round(exhaustedAtMs)) }
}
