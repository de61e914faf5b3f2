/*
 * Builds quota windows from short texts, then checks what `quotaWindowView` derives from them and
 * which ones `selectQuotaIndicators` picks. `windowOf` makes one window and `snapshotOf` gathers
 * several under their agents, with resets counted from `NOW`, so that no result hangs on the real
 * clock. The last two tests stand apart: they check which choices are valid and when the history
 * counts as pending.
 */
import { expect, test } from 'vitest'
import { isQuotaAgent, isQuotaPeriods, type QuotaPeriod } from './quota-choice'
import { isUsageHistoryPending, quotaProviders, quotaWindowView, selectQuotaIndicators } from './usage-quota'
import type { QuotaWindow, UsageSnapshot } from './usage-records'

const NOW = 1_800_000_000_000
const HOUR_MS = 3_600_000

/** "300 24 2h" or "10080 41 80h Opus": minutes, used share, time to the reset, and the scope. */
function windowOf(text: string): QuotaWindow {
  const [minutes, used, reset, ...scope] = text.split(' ')
  // `parseFloat` stops at the unit, so "80h" gives 80. A reset of "0" becomes the time '0', for
  // which the view tells neither pace nor time left.
  const hours = Number.parseFloat(reset!)
  return {
    windowMinutes: Number(minutes),
    usedPercent: Number(used),
    resetsAtUnixMs: hours ? String(NOW + hours * HOUR_MS) : '0',
    scopeLabel: scope.join(' '),
  }
}

const snapshotOf = (windows: Record<string, string[]>) =>
  ({
    providers: Object.entries(windows).map(([kind, texts]) => ({ kind, limitWindows: texts.map(windowOf) })),
  }) as unknown as UsageSnapshot

// With 2 of 5 hours left, 60 percent of the 300 minutes has passed: 24 used gives a delta of 36,
// and 70 used gives -10.
test.for([
  ['300 24 2h', { elapsedPercent: 60, paceDelta: 36, tone: 'ok' }],
  ['300 70 2h', { paceDelta: -10, tone: 'ahead' }],
  ['300 90 2h', { tone: 'critical' }],
  ['300 89 0', { elapsedPercent: null, paceDelta: null, resetsInMs: null, tone: 'ok' }],
  ['300 120 -1h', { usedPercent: 100, elapsedPercent: 100, resetsInMs: 0 }],
  ['300 x 2h', { usedPercent: 0 }],
] as const)('the window "%s"', ([text, expected]) => {
  expect(quotaWindowView(windowOf(text), NOW)).toMatchObject(expected)
})

test('a forecast is never below what is used already', () => {
  const exhaustedAtUnixMs = String(NOW + HOUR_MS)
  const forecast = (usedPercent: number, projectedPercent?: number) =>
    quotaWindowView({ ...windowOf('300 0 2h'), usedPercent, projectedPercent, exhaustedAtUnixMs }, NOW)
  expect(forecast(35, 20)).toMatchObject({ forecastPercent: 35, exhaustsInMs: HOUR_MS })
  // Without a projection, the time of exhaustion is withheld too, although the window has one.
  expect(forecast(35)).toMatchObject({ forecastPercent: null, exhaustsInMs: null })
})

const CLAUDE = ['300 24 2h', '10080 41 80h', '10080 95 80h Opus']
const GROUPS = ['300 50 2h Gemini', '300 80 2h Claude & GPT']

// Each row holds the windows by agent, the agent asked for, the periods and the picks. A period
// without a window yields none, and in the fifth row claude stands in for the absent codex.
test.for<[Record<string, string[]>, string, string, string[]]>([
  [{ claude: CLAUDE }, 'auto', 'session week model', ['claude 24', 'claude 41', 'claude 95']],
  [{ claude: ['10080 41 80h'] }, 'auto', 'session week model', ['claude 41']],
  [{ agy: GROUPS }, 'auto', 'session week', ['agy 80']],
  [{ agy: [...GROUPS, '10080 10 80h Gemini'] }, 'auto', 'week', ['agy 10']],
  [{ claude: CLAUDE }, 'codex', 'session', ['claude 24']],
  [{ claude: CLAUDE, codex: ['300 12 2h'] }, 'codex', 'session model', ['codex 12']],
  [{ codex: ['300 60 1h'], claude: ['300 60 2h'], pi: [] }, 'auto', 'session', ['codex 60']],
  [{ codex: [] }, 'auto', 'session week model', []],
])('%j, of %s the periods %s', ([windows, agent, periods, expected]) => {
  const providers = quotaProviders(snapshotOf(windows), NOW)
  const selections = selectQuotaIndicators(providers, agent, periods.split(' ') as QuotaPeriod[])
  expect(selections.map(({ kind, window }) => `${kind} ${window.usedPercent}`)).toEqual(expected)
})

test('what may be chosen', () => {
  // A name begins with a small letter and has at most 40 characters, so 41 fail.
  expect(['auto', 'cursor-agent', 'Codex', '4o', 'a'.repeat(41)].filter(isQuotaAgent)).toEqual([
    'auto',
    'cursor-agent',
  ])
  expect([['week'], [], ['week', 'week'], ['day']].map(isQuotaPeriods)).toEqual([true, false, false, false])
})

test('no scan has finished while there is no time of one, unless it failed', () => {
  const pending = (updatedAtUnixMs: string, scanError = '') =>
    isUsageHistoryPending({ updatedAtUnixMs, scanError } as UsageSnapshot)
  expect([pending('0'), pending('0', 'Broken'), pending('1'), isUsageHistoryPending(null)]).toEqual([
    true,
    false,
    false,
    false,
  ])
})
