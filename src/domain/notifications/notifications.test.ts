/*
 * Checks notifications from arrival to display: which are still unannounced, which buttons they
 * offer, how they group into days and how their Markdown reads as one plain line. The entries hold
 * only the fields that a case needs.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { unannouncedNotifications } from './announced-through'
import { notificationActions, notificationTarget } from './notification-actions'
import { groupNotificationsByDay } from './notification-days'
import { plainPreview } from './plain-preview'
import type { ServiceNotification } from './service-notification'

/**
 * The cast lets a case omit required fields, so a function under test that starts reading another
 * one gets undefined here.
 */
const entry = (fields: object) => ({ seen: false, ...fields }) as ServiceNotification
const pane = { workspaceId: 'w', sessionTabId: 't', paneId: 'p' }
const inPane = { kind: 'pane', ...pane }
const settings = { kind: 'openSettings', page: 'settings.alarms' }

// The columns are target, actions, expected button names and the target of a click. The last two
// rows differ in the click: with no primary action the first button wins, otherwise the primary
// one does, even in second place.
test.each([
  [undefined, [], [], undefined],
  [inPane, null, ['openPane'], pane],
  [{ kind: 'workflowRun', runId: 'r' }, [{ kind: 'fromTomorrow' }], ['openRun'], { workflowRunId: 'r' }],
  [
    null,
    [{ kind: 'promptCodexNoDaemon' }, settings],
    ['addNoDaemon', 'openSettings'],
    { codexNoDaemonPrompt: null },
  ],
  [
    inPane,
    [settings, { kind: 'promptCodexNoDaemon', primary: true }],
    ['openSettings', 'addNoDaemon'],
    { codexNoDaemonPrompt: pane },
  ],
])('the target %j with the actions %j', (target, actions, buttons, clicked) => {
  expect(notificationActions(entry({ target, actions })).map(({ name }) => name)).toEqual(buttons)
  expect(notificationTarget(entry({ target, actions }))).toEqual(clicked)
})

test('what came after the last announcement is told by its place, not by a clock that was set back', () => {
  // This entry is the oldest by position but has the latest time, as if the clock had been set
  // back after it.
  const ahead = entry({ id: 'ahead', createdAt: '2027-01-27T12:00:00Z' })
  const seen = entry({ id: 'seen', createdAt: '2026-12-27T12:01:00Z', seen: true })
  const missed = entry({ id: 'missed', createdAt: '2026-12-27T12:02:00Z' })
  const history = [missed, seen, ahead]
  // The id and the creation time must both find the entry at index 2; of the two before it, one is
  // already seen.
  for (const announced of ['ahead', ahead.createdAt])
    expect(unannouncedNotifications(history, announced)).toEqual([missed])
  // When the marker isn't found, the whole history counts as unannounced, apart from what was
  // seen.
  for (const dropped of [null, 'dropped'])
    expect(unannouncedNotifications(history, dropped)).toEqual([missed, ahead])
  expect(unannouncedNotifications(history, 'missed')).toEqual([])
})

test('the day of a clock change is yesterday, too', () => {
  // The times below carry no offset and are read as local, so the zone must be fixed. Berlin's 29
  // March 2026 has 23 hours.
  vi.stubEnv('TZ', 'Europe/Berlin')
  onTestFinished(() => void vi.unstubAllEnvs())
  const entries = ['03-29T00:10', '03-28T23:50', '03-30T00:05', '03-29T23:50'].map(time =>
    entry({ createdAt: `2026-${time}` }),
  )
  // From midnight on the 28th to midnight on the 30th are 47 hours, or 1.96 days, which must round
  // to 2.
  const days = groupNotificationsByDay(entries, Date.parse('2026-03-30T09:00'))
  expect(days.map(({ daysAgo, items }) => [daysAgo, items.length])).toEqual([
    [0, 1],
    [1, 2],
    [2, 1],
  ])
})

// Underscores inside a word and asterisks between spaces are no emphasis and must stay, while
// rules and fences are skipped as lines.
test.each([
  ['## **Build** failed', 'Build failed'],
  ['\n- - -\n```sh\nnpm test\n```', 'npm test'],
  ['> 1. [x] see [the *log*](http://a) ![chart](b.png)', 'see the log chart'],
  ['`snake_case_name` is _a_ ~~b~~ 2 * 3 * 4', 'snake_case_name is a b 2 * 3 * 4'],
  ['***', ''],
])('%j is previewed as %j', (markdown, preview) => {
  expect(plainPreview(markdown)).toBe(preview)
})
