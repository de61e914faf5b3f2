/*
 * Checks what `routeServiceEvent` does with an event: whether listeners hear it first, which kinds
 * read the snapshot again, and what an alarm says. The shell store is the real one, while the
 * `quilfen` bridge is a stub that counts snapshot reads and collects alarms.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AlarmRequest } from '../../../domain/alarms/alarm'
import type { ServiceEvent } from '../../../domain/service/service-event'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { initialShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { routeServiceEvent } from './route-service-event'

const pane = { id: 'p', title: '' }
/**
 * The first workspace has no label, so its alarms are expected to use `api` from the root path.
 * The second has a label of 120 characters, too long for a subtitle. The first tab belongs to no
 * workspace.
 */
const snapshot = {
  temporaryTabs: [{ id: 't', name: '', panes: [{ ...pane, id: 'temporary' }] }],
  workspaces: [
    { id: 'w', label: '', rootPath: '/code/api/', sessionTabs: [{ id: 's', name: 'dev', panes: [pane] }] },
    {
      id: 'long',
      label: 'l'.repeat(120),
      sessionTabs: [{ id: 'u', name: 'n'.repeat(80), panes: [{ ...pane, id: 'q' }] }],
    },
  ],
} as unknown as ServiceSnapshot

let alarms: AlarmRequest[] = []
const getSnapshot = vi.fn(async () => snapshot)

beforeEach(() => {
  alarms = []
  getSnapshot.mockClear()
  // `true` replaces the state instead of merging into it, so nothing from an earlier test remains.
  shell.setState({ ...initialShellState(), connectionState: 'connected', snapshot }, true)
  vi.stubGlobal('quilfen', {
    getSnapshot,
    showAlarm: async (alarm: AlarmRequest) => alarms.push(alarm),
  })
})

/**
 * The duration is a string of milliseconds: 90500 is 90.5 seconds, rounded to 91 and shown as `1m
 * 31s`.
 */
const completed = (paneId: string, command = 'npm test', durationMs = '90500') =>
  ({ kind: 'terminalTaskCompleted', paneId, command, durationMs }) as ServiceEvent
const exited = (paneId: string) => ({ kind: 'terminalExited', paneId, exitCode: 3 }) as ServiceEvent

test('a lost machine is shown after everyone who listens has heard it', () => {
  let stateThen: string | undefined
  const stopListening = subscribeServiceEvent(() => {
    stateThen = shell.getState().connectionState
  })
  routeServiceEvent({ kind: 'disconnected', reason: 'The network is offline.' })
  stopListening()
  expect(stateThen).toBe('connected')
  expect(shell.getState()).toMatchObject({
    connectionState: 'disconnected',
    connectionFailureReason: 'The network is offline.',
  })
  expect(getSnapshot).not.toHaveBeenCalled()
})

test.each([
  ['terminalFrame', 0],
  ['fileChanged', 0],
  ['directoryChanged', 0],
  ['terminalTaskCompleted', 0],
  ['terminalExited', 1],
  ['stateChanged', 1],
  ['controlLeaseChanged', 1],
  ['something new', 1],
])('%s reads the snapshot %d times', (kind, reads) => {
  // `something new` stands for a kind that the switch does not know, which must still lead to a
  // refresh.
  routeServiceEvent({ kind, paneId: '' } as ServiceEvent)
  expect(getSnapshot).toHaveBeenCalledTimes(reads)
})

test.each([
  [completed('p', '  npm test '), 'api · dev', 'npm test · 1m 31s'],
  [completed('p', ' ', '400'), 'api · dev', 'Terminal task · under 1 second'],
  [exited('p'), 'api · dev', 'Shell exited with code 3.'],
  [exited('q'), `${'l'.repeat(99)}…`, 'Shell exited with code 3.'],
])('%j raises an alarm', (event, subtitle, body) => {
  routeServiceEvent(event)
  // For pane `q` the subtitle is 99 letters and an ellipsis, 100 characters in all, so the tab's
  // name is cut off entirely.
  expect(alarms).toMatchObject([{ title: 'Task Done', subtitle, body }])
})

test('temporary terminals raise no alarm', () => {
  routeServiceEvent(completed('temporary'))
  expect(alarms).toEqual([])
})
