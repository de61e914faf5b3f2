/*
 * Pins down the English words for schedules, durations, times, folders and statuses, with tables
 * of inputs and the exact text expected. The schedule table also sends each preset back through
 * cronFromPreset, so that reading and writing a schedule are held to the same forms.
 */
import { expect, test } from 'vitest'
import { cronFromPreset, presetFromCron } from '../../../../domain/workflows/schedule-presets'
import type { WorkflowSummary } from '../../../../domain/workflows/workflow-records'
import { nodeOutputText } from '../runs/node-output-text'
import { abbreviateHomePath } from './home-path'
import { describeSchedule } from './schedule-words'
import { oneOffRunStatusText, workflowAttentionText, workflowTriggerLabel } from './status-words'
import { formatElapsed, formatRunTime } from './time-words'

// The fourth entry is given only where the cron written back differs from the one read, as "00 09"
// comes back as "0 9". A step of 6 hours divides the day evenly, while one of 5 starts over at
// midnight, so "every 5 hours" would be untrue and the cron is shown instead.
test.each<[cron: string | null, kind: string, words: string, written?: string | null]>([
  ['0 9 * * *', 'daily', 'Every day at 09:00'],
  ['00 09 * * *', 'daily', 'Every day at 09:00', '0 9 * * *'],
  ['30 7 * * 1-5', 'weekdays', 'Weekdays at 07:30'],
  ['0 10 * * 0', 'weekly', 'Every Sunday at 10:00'],
  ['0 10 * * 6', 'weekly', 'Every Saturday at 10:00'],
  ['0 10 * * 7', 'custom', 'Cron 0 10 * * 7'],
  ['15 * * * *', 'hourly', 'Every hour at :15'],
  ['5 */6 * * *', 'hourly', 'Every 6 hours at :05'],
  ['0 */5 * * *', 'custom', 'Cron 0 */5 * * *'],
  ['*/15 * * * *', 'custom', 'Cron */15 * * * *'],
  ['0 9 1 * *', 'custom', 'Cron 0 9 1 * *'],
  ['60 9 * * *', 'custom', 'Cron 60 9 * * *'],
  ['0 24 * * *', 'custom', 'Cron 0 24 * * *'],
  ['0 9 * *', 'custom', 'Cron 0 9 * *'],
  [' ', 'manual', 'Manual only', null],
  [null, 'manual', 'Manual only'],
])('the schedule %j is %s: %s', (cron, kind, words, written = cron) => {
  // The default for the last parameter fills in only for undefined, so the explicit null of the
  // blank schedule is kept and compared.
  const preset = presetFromCron(cron)
  expect(preset.kind).toBe(kind)
  expect(describeSchedule(cron)).toBe(words)
  expect(cronFromPreset(preset)).toBe(written)
})

// Units are cut off, not rounded: 17,900 ms are 17s. 12,000,000 ms are 200 minutes, so 3h 20m.
test.each([
  [640, '640ms'],
  [17_900, '17s'],
  [125_000, '2m 05s'],
  [12_000_000, '3h 20m'],
  [-5, '0ms'],
])('%d ms are %s', (length, words) => {
  // ISO strings keep the milliseconds, so 640 survives the way there and back. The same length is
  // then measured against a given now, as for a run that has not ended.
  const [start, end] = [0, length].map(time => new Date(1.7e12 + time).toISOString())
  expect(formatElapsed(start!, end!)).toBe(words)
  expect(formatElapsed(start!, null, 1.7e12 + length)).toBe(words)
})

test('times and folders are short', () => {
  const today = new Date()
  // Set in local time, as formatRunTime compares local days.
  today.setHours(9, 5, 7)
  expect(formatRunTime(today.toISOString())).toBe('09:05:07 AM')
  // On the first of a month, this goes back to the last day of the month before.
  today.setDate(today.getDate() - 1)
  expect(formatRunTime(today.toISOString())).toMatch(/^[A-Z][a-z]{2} \d+, 09:05 AM$/)
  expect(formatRunTime('soon')).toBe('soon')
  expect(formatElapsed(null)).toBe('')
  // Only a whole home folder at the very start is shortened: "/home/" has no user name, and
  // "/srv/home/ann" has its home further in.
  const paths = ['/Users/ann/work', '/home/ann', '/home/', '/root/a', '/srv/home/ann']
  expect(paths.map(abbreviateHomePath)).toEqual(['~/work', '~', '/home/', '/root/a', '/srv/home/ann'])
})

// The workflow has all three reasons at once. Each step takes away the one told before, so the
// next must come up.
test('the first reason for attention is told', () => {
  const workflow: WorkflowSummary = {
    name: 'a',
    valid: false,
    enabled: false,
    approvedSchedule: null,
    running: null,
    lastRun: null,
    attention: true,
    failedRuns: 2,
    approval: null,
    enableRequested: true,
  }
  expect(workflowAttentionText(workflow)).toBe('The definition has errors')
  expect(workflowAttentionText({ ...workflow, valid: true })).toBe('Waiting for your approval')
  expect(workflowAttentionText({ ...workflow, valid: true, enableRequested: false })).toBe(
    '2 failed runs to review',
  )
  expect(workflowTriggerLabel({ trigger: 'schedule', origin: 'mcp' })).toBe('Scheduled')
  expect(workflowTriggerLabel({ trigger: 'manual', origin: 'mcp' })).toBe('Manual · agent')
  expect(oneOffRunStatusText({ status: 'failed' })).toBe('Did not start')
  expect([{ text: ' hi' }, { text: ' ' }, { text: 1 }, ['a'], null].map(nodeOutputText)).toEqual([
    ' hi',
    null,
    null,
    null,
    null,
  ])
})
