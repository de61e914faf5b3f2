import type {
  AgentMonitorMachineState,
  AgentMonitorState,
  AgentMonitorTarget,
} from '../agents/agent-monitor-state'
import type { AgentNames } from '../agents/agent-names'
import { pushed, request } from './channel'
import { preferencePushes } from './preference-channels'

const MAIN_WINDOWS_ONLY = 'Agent monitor updates require a main application window.'
const MONITOR_ONLY = 'This operation is restricted to the Agent Monitor window.'

/** What main windows tell the Live Agent Monitor. */
export const agentMonitorFeedChannels = {
  publishAgentMonitorState: request<(machine: AgentMonitorMachineState) => void>(
    'agent-monitor:publish',
    MAIN_WINDOWS_ONLY,
  ),
  setAgentMonitorNames: request<(names: AgentNames) => void>(
    'agent-monitor:set-agent-names',
    MAIN_WINDOWS_ONLY,
  ),
}

export const agentMonitorFeedPushes = {
  /** The user has chosen an agent in the monitor, and this window is to show it. */
  onAgentMonitorActivated: pushed<AgentMonitorTarget>('agent-monitor:activated'),
}

/** All that the monitor's own page can ask for. */
export const agentMonitorChannels = {
  getState: request<() => AgentMonitorState>('agent-monitor:get-state', MONITOR_ONLY),
  activateAgent: request<(machineId: string, agentId: string) => void>(
    'agent-monitor:activate',
    MONITOR_ONLY,
  ),
  disable: request<() => void>('agent-monitor:disable', MONITOR_ONLY),
}

export const agentMonitorPushes = {
  onStateChanged: pushed<AgentMonitorState>('agent-monitor:state-changed'),
  onLanguageChanged: preferencePushes.onLanguageChanged,
}
