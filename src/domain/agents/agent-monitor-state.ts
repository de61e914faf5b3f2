import type { AlarmPane } from '../alarms/alarm'
import { cutText } from '../cut-text'
import type { AppPreferences } from '../preferences/app-preferences'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { workspaceAgents } from '../workspaces/snapshot-lookups'
import { workspaceName } from '../workspaces/workspace-name'
import type { Agent, AgentState } from './agent'
import { isAgentPresent } from './agent-state'

/** The agents of all machines that the user watches, as the Live Agent Monitor shows them. */
export interface AgentMonitorState {
  displayMode: AppPreferences['liveAgentMonitorDisplayMode']
  theme: AgentMonitorTheme
  /** In the order in which the user has chosen them. */
  machines: AgentMonitorMachineState[]
}

export interface AgentMonitorMachineState {
  machineId: string
  machineName: string
  connectionState: AgentMonitorConnection
  theme: AgentMonitorTheme
  agents: AgentMonitorItem[]
}

export interface AgentMonitorItem {
  id: string
  kind: string
  /** What its conversation is about. */
  title: string
  workspaceName: string
  state: AgentState
  /** Its pane is the selected one of the window that tells of it. */
  active: boolean
  target: AgentMonitorTarget
}

export type AgentMonitorTarget = AlarmPane & { machineId: string }

export const AGENT_MONITOR_THEMES = ['light', 'dark'] as const
export type AgentMonitorTheme = (typeof AGENT_MONITOR_THEMES)[number]

export const AGENT_MONITOR_CONNECTIONS = [
  'connecting',
  'connected',
  'reconnecting',
  'disconnected',
  'failed',
] as const
export type AgentMonitorConnection = (typeof AGENT_MONITOR_CONNECTIONS)[number]

/** In UTF-16 units. One longer title, and the core refuses all that a page tells of its machine. */
export const LONGEST_MONITOR_TITLE = 200

export interface ProjectedMachine {
  machineId: string
  machineName: string
  theme: AgentMonitorTheme
  snapshot: ServiceSnapshot
  /** Agents that have ended are left out otherwise. */
  includeExited: boolean
  activePaneId?: string | null
}

/** What the monitor needs to know of a connected machine. Temporary tabs belong to no workspace and are left out. */
export function projectAgentMonitorMachine(
  { machineId, machineName, theme, snapshot, includeExited, activePaneId }: ProjectedMachine,
  titleOf: (agent: Agent, workspaceId: string) => string,
): AgentMonitorMachineState {
  const agents = snapshot.workspaces.flatMap(workspace =>
    workspaceAgents(workspace)
      .filter(({ agent }) => includeExited || isAgentPresent(agent.state))
      .map(({ agent, tab }) => ({
        id: agent.id,
        kind: agent.kind,
        title: cutText(titleOf(agent, workspace.id), LONGEST_MONITOR_TITLE),
        workspaceName: workspaceName(workspace),
        state: agent.state,
        active: agent.paneId === activePaneId,
        target: { machineId, workspaceId: workspace.id, sessionTabId: tab.id, paneId: agent.paneId },
      })),
  )
  return { machineId, machineName, connectionState: 'connected', theme, agents }
}

/** Puts the chosen machines together. One of which nothing is known is there without agents. */
export function combineAgentMonitorState(
  selectedMachineIds: readonly string[],
  known: readonly AgentMonitorMachineState[],
  machineNames: ReadonlyMap<string, string>,
  { displayMode, theme }: Omit<AgentMonitorState, 'machines'>,
): AgentMonitorState {
  const machines = selectedMachineIds.map(
    (machineId): AgentMonitorMachineState =>
      known.find(machine => machine.machineId === machineId) ?? {
        machineId,
        machineName: machineNames.get(machineId) ?? machineId,
        connectionState: 'disconnected',
        theme,
        agents: [],
      },
  )
  return { displayMode, theme, machines }
}

export interface AgentMonitorGroup {
  workspaceId: string
  workspaceName: string
  agents: AgentMonitorItem[]
}

export function groupAgentsByWorkspace(agents: readonly AgentMonitorItem[]): AgentMonitorGroup[] {
  const groups = new Map<string, AgentMonitorGroup>()
  for (const agent of agents) {
    const { workspaceId } = agent.target
    const group = groups.get(workspaceId)
    if (group) group.agents.push(agent)
    else groups.set(workspaceId, { workspaceId, workspaceName: agent.workspaceName, agents: [agent] })
  }
  return [...groups.values()]
}
