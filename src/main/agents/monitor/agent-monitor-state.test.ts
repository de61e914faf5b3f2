/*
 * Tests that validateAgentMonitorState copies known members, puts each agent under the machine's
 * own id and refuses bad input with a fitting message. One sound machine serves both tests, which
 * spread changes over it.
 */
import { expect, test } from 'vitest'
import { validateAgentMonitorState } from './agent-monitor-state'

const id = '0b54cafe-0000-4000-a000-000000000000'
/**
 * Names another machine than the one that publishes, so the first test can show that this id is
 * replaced by 'local'.
 */
const target = { workspaceId: id, sessionTabId: id, paneId: id, machineId: 'another' }
const agent = { id: 'a', kind: '', title: '', workspaceName: '', state: 'IDLE', active: false, target }
/**
 * The name has exactly 120 characters, the longest that passes; the table below tries 121.
 */
const machine = {
  machineId: 'local',
  machineName: 'm'.repeat(120),
  connectionState: 'connected',
  theme: 'dark',
  agents: [agent],
}

test('only what the monitor knows is taken, under the machine’s own id', () => {
  const { machineId, ...pane } = target
  const expected = { ...machine, agents: [{ ...agent, target: { ...pane, machineId: 'local' } }] }
  const published = { ...machine, other: 1, agents: [{ ...agent, other: 1 }] }
  expect(validateAgentMonitorState(published)).toEqual(expected)
})

// Every row spoils one thing, and the message tells which check refused it.
test.each([
  [{ machineName: 'm'.repeat(121) }, 'Agent monitor state is invalid.'],
  [{ theme: 'system' }, 'Agent monitor state is invalid.'],
  [{ agents: Array(5001).fill(agent) }, 'Agent monitor state is invalid.'],
  [{ agents: [{ ...agent, title: 't'.repeat(201) }] }, 'Agent monitor item is invalid.'],
  [{ agents: [{ ...agent, state: 'DONE' }] }, 'Agent monitor item is invalid.'],
  [{ agents: [{ ...agent, target: null }] }, 'Invalid IPC payload.'],
  [{ agents: [{ ...agent, target: { ...target, paneId: '' } }] }, 'Invalid paneId.'],
])('%o is refused', (change, reason) => {
  expect(() => validateAgentMonitorState({ ...machine, ...change })).toThrow(reason)
})
