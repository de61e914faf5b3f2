/*
 * Drives AgentMonitorRuntime on fake timers with a pretend machine whose reachability, agent state
 * and title the tests change. What the runtime publishes and notifies is recorded as short texts.
 * Snapshot reads stay open until settle ends them, which lets a test make changes in the middle of
 * a read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AgentState } from '../../../domain/agents/agent'
import type { AgentMonitorMachineState } from '../../../domain/agents/agent-monitor-state'
import { DEFAULT_APP_PREFERENCES } from '../../../domain/preferences/app-preferences'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { AgentMonitorRuntime } from './agent-monitor-runtime'

const preferences = { ...DEFAULT_APP_PREFERENCES, liveAgentMonitorEnabled: true }

/** A machine with one agent, whose state and title the test changes. */
function watchMachine() {
  const machine = { state: 'WORKING' as AgentState, title: '', isReachable: true, reads: 0, histories: 0 }
  const published: string[] = []
  const notified: string[] = []
  // Ends the read that is waiting now. One is enough, because the runtime never reads the same
  // machine twice at once.
  let release: (() => void) | undefined
  // Gives 'connected: Untitled WORKING' with one agent, and just 'connecting' without any.
  const describe = ({ connectionState, agents }: AgentMonitorMachineState) =>
    [connectionState, ...agents.map(({ title, state }) => `${title} ${state}`)].join(': ')
  const runtime = new AgentMonitorRuntime({
    publish: state => published.push(describe(state)),
    notify: (machineName, { state }) => notified.push(`${machineName} ${state}`),
    ensureConnection: async () => {
      if (!machine.isReachable) throw new Error('The machine cannot be reached.')
      return {
        getSnapshot: async () => {
          machine.reads++
          // The state is taken only after the release, so a read reports what holds when it ends.
          await new Promise<void>(resolve => {
            release = resolve
          })
          return snapshotOf(machine.state)
        },
        listAgentHistory: async () => {
          machine.histories++
          return { entries: [{ provider: 'claude', sessionId: 's', title: machine.title }] } as never
        },
      }
    },
  })
  /** Lets the reads end, one after the other. */
  const settle = async () => {
    // Advancing by zero lets pending promises run, so a read that is about to start has set
    // release before the loop looks.
    await vi.advanceTimersByTimeAsync(0)
    while (release) {
      const end = release
      // Cleared before the read ends, because a following read sets it again and the loop must see
      // that one.
      release = undefined
      end()
      await vi.advanceTimersByTimeAsync(0)
    }
  }
  return { machine, published, notified, runtime, settle }
}

function snapshotOf(state: AgentState): ServiceSnapshot {
  const agent = { id: 'a', kind: 'claude', state, sessionId: 's', paneId: 'p', displayName: '' }
  const tabs = [{ id: 't', panes: [{ id: 'p', agent }] }]
  return {
    workspaces: [{ id: 'w', label: 'Shop', rootPath: '/', sessionTabs: tabs }],
    temporaryTabs: [],
  } as unknown as ServiceSnapshot
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('ten changes during a read cause one more, and a title that comes late is read once more', async () => {
  const { machine, published, runtime, settle } = watchMachine()
  runtime.setPreferences(preferences)
  await vi.advanceTimersByTimeAsync(0)
  // The read begun by setPreferences is still open, so these calls only leave a mark that one more
  // is wanted.
  for (let change = 0; change < 10; change++) runtime.handleStateChanged('local')
  runtime.handleStateChanged('not chosen')
  await settle()
  // The first read and one for all ten changes make two. The machine that was not chosen adds
  // none.
  expect(machine).toMatchObject({ reads: 2, histories: 1 })

  machine.title = 'Fix the login'
  await vi.advanceTimersByTimeAsync(5000)
  await settle()
  await vi.advanceTimersByTimeAsync(60_000)
  await settle()
  // The late title costs one more history request and one more read, and the minute that follows
  // adds nothing.
  expect(machine).toMatchObject({ reads: 3, histories: 2 })
  expect(published).toEqual([
    'connecting',
    'connected: Untitled WORKING',
    'connected: Untitled WORKING',
    'connected: Fix the login WORKING',
  ])
})

test('a lost machine is tried after a second, and one that fails every 15', async () => {
  const { machine, published, runtime, settle } = watchMachine()
  runtime.setPreferences(preferences)
  await settle()
  // Lets the second look for a title pass first, so that it cannot add a read to the timings
  // below.
  await vi.advanceTimersByTimeAsync(5000)
  await settle()
  published.length = 0
  machine.isReachable = false
  runtime.handleDisconnected('local')
  await vi.advanceTimersByTimeAsync(1000)
  // The loss is told at once. The attempt after a second cannot connect, which gives the other two
  // and starts the wait of 15 seconds.
  expect(published.splice(0)).toEqual(['reconnecting', 'connecting', 'failed'])
  // One millisecond short of the retry, so the next single step must set it off.
  await vi.advanceTimersByTimeAsync(14_999)
  expect(published).toEqual([])
  machine.isReachable = true
  await vi.advanceTimersByTimeAsync(1)
  await settle()
  expect(published).toEqual(['connecting', 'connected: Untitled WORKING'])

  runtime.setPreferences({ ...preferences, liveAgentMonitorEnabled: false })
  runtime.handleDisconnected('local')
  await vi.advanceTimersByTimeAsync(60_000)
  // The two are those from before the monitor was turned off; a disconnection is ignored once
  // nothing is selected.
  expect(published).toHaveLength(2)
})

test('only changes that are wanted raise alarms, and old ones never do', async () => {
  const { machine, notified, published, runtime, settle } = watchMachine()
  // Each step starts again from the base preferences, so a changed one holds for that step only.
  // Setting them is also what causes the read.
  const become = async (state: AgentState, changed = {}) => {
    machine.state = state
    runtime.setPreferences({ ...preferences, ...changed })
    await settle()
  }
  runtime.setKnownMachines([{ id: 'local', name: 'This Mac' }])
  // The first state seen of an agent is only a starting point and raises no alarm.
  await become('COMPLETED_UNREAD')
  await become('WORKING')
  await become('NEEDS_ACTION', { agentAttentionAlarms: false })
  // The state was already observed while its alarms were off, so turning them on does not bring it
  // up.
  await become('NEEDS_ACTION')
  await become('FAILED')
  await become('IDLE')
  await become('EXITED')
  expect(notified).toEqual(['This Mac FAILED', 'This Mac EXITED'])
  // The exit raised an alarm, yet an exited agent is left out of what is published.
  expect(published.at(-1)).toBe('connected')

  await become('WORKING')
  // Turning the monitor off forgets the earlier states, so the FAILED below is a first sight and
  // adds no alarm. The connection is forgotten too, hence 'connecting' again.
  await become('WORKING', { liveAgentMonitorEnabled: false })
  runtime.handleDisconnected('local')
  published.length = 0
  await become('FAILED')
  expect(published).toEqual(['connecting', 'connected: Untitled FAILED'])
  expect(notified).toHaveLength(2)
})
