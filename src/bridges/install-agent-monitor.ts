import { type AgentMonitorBridge, createAgentMonitor } from './agent-monitor'

declare global {
  /** The only way to the core that the Live Agent Monitor's page has. */
  var agentMonitor: AgentMonitorBridge
}

globalThis.agentMonitor = createAgentMonitor()
