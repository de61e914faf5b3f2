/*
 * Turns the monitor page's calls into messages on named channels. What the page asks for goes
 * through request and comes back as a promise, while changes arrive through on, which hands them
 * to the page's listener. The channel names come from the shared domain definitions, so the page
 * itself handles none.
 */
import type { AgentMonitorState } from '../domain/agents/agent-monitor-state'
import { agentMonitorChannels, agentMonitorPushes } from '../domain/channels/agent-monitor-channels'
import { on } from '../shell/page/channel'
import { initialLanguage } from './initial-language'
import { request } from './request'

/** All that the Live Agent Monitor's page can do outside itself. */
export interface AgentMonitorBridge {
  /**
   * Read once, when the bridge is created. Later changes come only through onLanguageChanged.
   */
  readonly initialLanguage: string
  onLanguageChanged(listener: (language: string) => void): () => void
  getState(): Promise<AgentMonitorState>
  /** Opens the agent's pane in a main window. */
  activateAgent(machineId: string, agentId: string): Promise<void>
  disable(): Promise<void>
  onStateChanged(listener: (state: AgentMonitorState) => void): () => void
}

export function createAgentMonitor(): AgentMonitorBridge {
  const { getState, activateAgent, disable } = agentMonitorChannels
  const { onLanguageChanged, onStateChanged } = agentMonitorPushes
  return {
    initialLanguage: initialLanguage(),
    // The cast checks nothing at run time: the listener gets whatever was pushed on this channel.
    onLanguageChanged: listener => on(onLanguageChanged.name, language => listener(language as string)),
    getState: () => request(getState.name) as Promise<AgentMonitorState>,
    // Awaits the request without returning its answer, so a failure still rejects but no result
    // reaches the page.
    activateAgent: async (machineId, agentId) => {
      await request(activateAgent.name, machineId, agentId)
    },
    disable: async () => {
      await request(disable.name)
    },
    onStateChanged: listener => on(onStateChanged.name, state => listener(state as AgentMonitorState)),
  }
}
