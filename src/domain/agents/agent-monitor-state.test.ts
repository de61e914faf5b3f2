/*
 * Checks the way from a service's snapshot to what the monitor shows: agents are projected for one
 * machine, grouped by workspace, and the machines then combined in the chosen order. The fixtures
 * hold only the fields that these steps read, hence the casts.
 */
import { expect, test } from 'vitest'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import {
  combineAgentMonitorState,
  groupAgentsByWorkspace,
  projectAgentMonitorMachine,
} from './agent-monitor-state'

const pane = (paneId: string, state = 'IDLE') => ({
  agent: { id: `agent of ${paneId}`, kind: 'pi', state, paneId },
})
/**
 * The label is empty, so the name the tests expect, such as `app`, has to come from the last
 * folder of the path.
 */
const workspace = (id: string, ...panes: object[]) => ({
  id,
  label: '',
  rootPath: `/srv/${id}/`,
  sessionTabs: [{ id: `tab of ${id}`, panes }],
})
/**
 * The pane without an agent and the temporary tab must both leave no trace in the projection.
 */
const snapshot = {
  workspaces: [
    workspace('app', pane('p1'), { agent: null }, pane('p2', 'EXITED')),
    workspace('web', pane('p3')),
  ],
  temporaryTabs: [{ panes: [pane('temporary')] }],
} as unknown as ServiceSnapshot
const machine = { machineId: 'local', machineName: 'This Mac', theme: 'dark', snapshot } as const

test('a machine is projected to its agents, in the order of its panes', () => {
  const project = (includeExited: boolean) =>
    projectAgentMonitorMachine(
      { ...machine, includeExited, activePaneId: 'p3' },
      ({ id }) => `Title of ${id}`,
    )
  expect(project(true).agents.map(({ id }) => id)).toEqual(['agent of p1', 'agent of p2', 'agent of p3'])
  const { agents } = project(false)
  // With the exited `p2` left out, `p1` and `p3` remain, and `p3` is the selected pane.
  expect(agents.map(({ active }) => active)).toEqual([false, true])
  expect(agents[0]).toMatchObject({
    title: 'Title of agent of p1',
    workspaceName: 'app',
    target: { machineId: 'local', workspaceId: 'app', sessionTabId: 'tab of app', paneId: 'p1' },
  })
  const [app, web] = agents
  // The repeated agent is counted twice: grouping drops no duplicates, and groups stand in the
  // order in which their workspaces first appear.
  const groups = groupAgentsByWorkspace([app!, web!, app!])
  expect(groups.map(({ workspaceName, agents }) => [workspaceName, agents.length])).toEqual([
    ['app', 2],
    ['web', 1],
  ])
})

test('a title that would be refused is cut between two characters', () => {
  // The emoji takes five UTF-16 units, from 198 to 203, and so crosses the limit of 200. It is
  // dropped whole, since cutting inside it would leave half a character.
  const titleOf = () => `${'x'.repeat(198)}👩‍💻 and more`
  const [agent] = projectAgentMonitorMachine({ ...machine, includeExited: false }, titleOf).agents
  expect(agent!.title).toBe(`${'x'.repeat(198)}…`)
})

test('the chosen machines are shown, also those that are not there', () => {
  const known = projectAgentMonitorMachine({ ...machine, includeExited: true }, () => '')
  // `server` is unknown but has a name in the map, `gone` has neither and shows its id, and the
  // known machine that was not chosen is dropped.
  const { machines } = combineAgentMonitorState(
    ['server', 'local', 'gone'],
    [known, { ...known, machineId: 'not chosen' }],
    new Map([['server', 'Build server']]),
    { displayMode: 'summary', theme: 'light' },
  )
  expect(machines.map(({ machineName, connectionState }) => [machineName, connectionState])).toEqual([
    ['Build server', 'disconnected'],
    ['This Mac', 'connected'],
    ['gone', 'disconnected'],
  ])
})
