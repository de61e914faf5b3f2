/*
 * Checks the state of a machine that a page publishes and builds a new object from the known
 * members, so extras are dropped. The machine's own fields are checked first, then the list, then
 * the agents one by one. A failed check throws, so a single bad agent refuses the whole state.
 */
import { AGENT_STATES } from '../../../domain/agents/agent'
import {
  AGENT_MONITOR_CONNECTIONS,
  AGENT_MONITOR_THEMES,
  type AgentMonitorItem,
  type AgentMonitorMachineState,
  LONGEST_MONITOR_TITLE,
} from '../../../domain/agents/agent-monitor-state'
import { requireBoolean, requireIds, requireObject, requireOneOf, requireText } from '../../hub/validators'

const MOST_AGENTS = 5000
const INVALID_MACHINE = 'Agent monitor state is invalid.'
const INVALID_AGENT = 'Agent monitor item is invalid.'

/** What a page tells of the machine that it shows. */
export function validateAgentMonitorState(value: unknown): AgentMonitorMachineState {
  const { machineId, machineName, connectionState, theme, agents } = requireObject(value)
  const machine = {
    machineId: requireText(machineId, 1, 200, INVALID_MACHINE),
    machineName: requireText(machineName, 1, 120, INVALID_MACHINE),
    connectionState: requireOneOf(connectionState, AGENT_MONITOR_CONNECTIONS, INVALID_MACHINE),
    theme: requireOneOf(theme, AGENT_MONITOR_THEMES, INVALID_MACHINE),
  }
  // The length is tested before any agent is looked at: 5000 pass, 5001 throw.
  if (!Array.isArray(agents) || agents.length > MOST_AGENTS) throw new Error(INVALID_MACHINE)
  return { ...machine, agents: agents.map(agent => requireAgent(agent, machine.machineId)) }
}

/**
 * The machineId comes from the checked machine. One that the target itself names is never read, so
 * an agent cannot point to another machine.
 */
function requireAgent(value: unknown, machineId: string): AgentMonitorItem {
  const { id, kind, title, workspaceName, state, active, target } = requireObject(value)
  // Runs before the agent's own fields are checked, so a null target fails with the message of
  // requireObject and not with INVALID_AGENT.
  const pane = requireObject(target)
  return {
    id: requireText(id, 1, 200, INVALID_AGENT),
    kind: requireText(kind, 0, 80, INVALID_AGENT),
    title: requireText(title, 0, LONGEST_MONITOR_TITLE, INVALID_AGENT),
    workspaceName: requireText(workspaceName, 0, 300, INVALID_AGENT),
    state: requireOneOf(state, AGENT_STATES, INVALID_AGENT),
    active: requireBoolean(active, INVALID_AGENT),
    target: { machineId, ...requireIds(pane, 'workspaceId', 'sessionTabId', 'paneId') },
  }
}
