import { isPlainRecord } from '../../domain/plain-record'
import type { ToldLimit, ToldLimits } from '../usage/told-limits'
import type { ToolHandlers } from './tool-verbs'

const WINDOW_MINUTES = { five_hour: 5 * 60, seven_day: 7 * 24 * 60 }

export function statusLineVerbs(toldLimits: ToldLimits) {
  return {
    limits(told, caller) {
      caller.requirePane()
      const limits = Object.entries(WINDOW_MINUTES).flatMap(([name, windowMinutes]): ToldLimit[] => {
        const window = told[name]
        const { used_percentage: usedPercent, resets_at: resetsAt } = isPlainRecord(window) ? window : {}
        if (typeof usedPercent !== 'number' || typeof resetsAt !== 'number') return []
        return [{ windowMinutes, usedPercent, resetsAtMs: resetsAt * 1000 }]
      })
      if (limits.length > 0) toldLimits.note('claude', limits)
      return ''
    },
  } satisfies Partial<ToolHandlers>
}
