/*
 * Checks the quota texts against their English wording, with the rounding and the thresholds where
 * one unit gives way to the next.
 */
import { expect, test } from 'vitest'
import type { QuotaWindowView } from '../../../../domain/usage/usage-quota'
import {
  formatQuotaDuration,
  formatQuotaOutlook,
  formatQuotaPace,
  formatQuotaUpdated,
  quotaWindowBadge,
  quotaWindowLabel,
} from './quota-texts'

const HOUR_MS = 3_600_000

// The 20160 row shows where the two names part: the label counts 14 days, the badge 2 weeks. In
// the last row the scope joins the label but replaces the badge.
test.for([
  [10080, null, 'Week', '1w'],
  [20160, null, '14 days', '2w'],
  [1440, null, 'Day', '1d'],
  [4320, null, '3 days', '3d'],
  [60, null, '1 hour', '1h'],
  [300, null, '5 hours', '5h'],
  [90, null, '90 min', '90m'],
  [10080, 'Opus', 'Week · Opus', 'Opus'],
] as const)('%i minutes for %s are called "%s" and "%s"', ([windowMinutes, scopeLabel, label, badge]) => {
  // The cast is enough because both functions read just these two fields.
  const window = { windowMinutes, scopeLabel } as QuotaWindowView
  expect([quotaWindowLabel(window), quotaWindowBadge(window)]).toEqual([label, badge])
})

test('times and forecasts in words', () => {
  // A past moment is held at zero, and begun minutes count as whole: 61 seconds give 2m, and 2.86
  // hours are 171.6 minutes, so 172, or 2h 52m.
  expect([-5, 61_000, 2.86 * HOUR_MS, 80 * HOUR_MS].map(formatQuotaDuration)).toEqual([
    '0m',
    '2m',
    '2h 52m',
    '3d 8h',
  ])
  expect([0.4, 36, -10].map(formatQuotaPace)).toEqual(['on pace', '36% under pace', '10% over pace'])
  const updated = [0, 59, 60, 48 * 60].map(minutes => formatQuotaUpdated(HOUR_MS, HOUR_MS + minutes * 60_000))
  expect(updated).toEqual(['updated just now', 'updated 59m ago', 'updated 1h ago', 'updated 2d ago'])

  const outlook = (usedPercent: number, exhaustsInMs: number | null, forecastPercent: number | null) =>
    formatQuotaOutlook({ usedPercent, exhaustsInMs, forecastPercent } as QuotaWindowView)
  // The first case sets all three values, to show that a reached limit goes before a forecast.
  expect([
    outlook(100, HOUR_MS, 100),
    outlook(35, HOUR_MS, 140),
    outlook(35, null, 60.4),
    outlook(35, null, null),
  ]).toEqual(['Limit reached', 'At this pace: runs out in 1h 0m', 'At this pace: ~60% used by reset', null])
})
