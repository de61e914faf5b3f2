import { fieldsOf } from '../plain-record'
import { agentDisplayName } from './agent-catalog'

/** The coding agents that can be started, in the order in which people see them listed. */
export const LAUNCH_AGENTS = [
  'claude-code',
  'codex',
  'agy',
  'gemini',
  'cursor-agent',
  'opencode',
  'pi',
] as const

export type LaunchAgent = (typeof LAUNCH_AGENTS)[number]

/** What starts each agent on a machine where no other command was set. */
export const DEFAULT_LAUNCH_COMMANDS: Readonly<Record<LaunchAgent, string>> = {
  'claude-code': 'claude',
  codex: 'codex',
  agy: 'agy',
  gemini: 'gemini',
  'cursor-agent': 'cursor-agent',
  opencode: 'opencode',
  pi: 'pi',
}

/** Whether an agent is offered in the + menu and in Quick Ask. */
export interface LaunchAgentMenus {
  newTab: boolean
  quickAsk: boolean
}

export const DEFAULT_LAUNCH_AGENT_MENUS = normalizeLaunchAgentMenus(undefined)

export function isLaunchAgent(value: unknown): value is LaunchAgent {
  return LAUNCH_AGENTS.some(agent => agent === value)
}

/** The agent's kind in `AGENT_CATALOG`, which is also the provider of its conversations. */
export function launchAgentKind(agent: LaunchAgent): string {
  return agent === 'claude-code' ? 'claude' : agent
}

export function launchAgentName(agent: LaunchAgent): string {
  return agentDisplayName(launchAgentKind(agent))
}

/** What a machine adds to the agent's command to take up a conversation, as people are shown it. */
export function launchAgentResumeArguments(agent: LaunchAgent): string {
  return RESUME_ARGUMENTS[agent]
}

/** The line that takes up a conversation in a shell. The id must have passed `isAgentSessionId`. */
export function resumeCommand(command: string, agent: LaunchAgent, sessionId: string): string {
  return `${command} ${RESUME_ARGUMENTS[agent].replace(/<.*>/, sessionId)}`
}

const RESUME_ARGUMENTS: Readonly<Record<LaunchAgent, string>> = {
  'claude-code': '--resume <session-id>',
  codex: 'resume <session-id>',
  agy: '--conversation <session-id>',
  gemini: '--resume <session-id>',
  'cursor-agent': '--resume <chat-id>',
  opencode: '--session <session-id>',
  pi: '--session <session-id>',
}

/** The agent that resumes a provider's conversations, or null when none can. */
export function launchAgentForProvider(provider: string): LaunchAgent | null {
  const agent = provider === 'claude' ? 'claude-code' : provider
  return isLaunchAgent(agent) ? agent : null
}

export function isAgentSessionId(provider: string, sessionId: string): boolean {
  return provider === 'opencode'
    ? /^ses_[0-9a-z]{1,64}$/i.test(sessionId)
    : /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(sessionId)
}

/** Every agent is offered everywhere, except where the value says otherwise. */
export function normalizeLaunchAgentMenus(value: unknown): Record<LaunchAgent, LaunchAgentMenus> {
  const menus = fieldsOf(value)
  return perLaunchAgent(agent => {
    const chosen = menus[agent]
    const { newTab, quickAsk } = fieldsOf(chosen)
    return { newTab: newTab !== false, quickAsk: quickAsk !== false }
  })
}

export function perLaunchAgent<Value>(valueFor: (agent: LaunchAgent) => Value) {
  const entries = LAUNCH_AGENTS.map(agent => [agent, valueFor(agent)])
  return Object.fromEntries(entries) as Record<LaunchAgent, Value>
}
