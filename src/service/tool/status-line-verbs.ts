/*
 * Picks the usage limits out of what a status line was told and notes them for the account's
 * windows, answering an empty text. The caller must have a pane.
 */
import { fieldsOf } from '../../domain/plain-record'
import type { HeardLimits } from '../usage/heard-limits'
import type { ToolHandlers } from './tool-verbs'

const WINDOW_MINUTES = { five_hour: 5 * 60, seven_day: 7 * 24 * 60 }

export function statusLineVerbs(heardLimits: HeardLimits) {
  return {
    limits(told, caller) {
      caller.requirePane()
      const windows = Object.entries(WINDOW_MINUTES).flatMap(([name, windowMinutes]) => {
        const window = told[name]
        const { used_percentage: usedPercent, resets_at: resetsAt } = fieldsOf(window)
        // A window that is absent or lacks either number is left out, and the other still counts.
        if (typeof usedPercent !== 'number' || typeof resetsAt !== 'number') return []
        return [{ windowMinutes, usedPercent, resetsAtMs: resetsAt * 1000, scope: '' }]
      })
      if (windows.length > 0) heardLimits.note('claude', windows)
      return ''
    },
  } satisfies Partial<ToolHandlers>
}
