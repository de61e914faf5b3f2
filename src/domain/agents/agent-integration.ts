/** The agents that take this client's skills. */
export const AGENT_INTEGRATION_PROVIDERS = ['codex', 'claude-code', 'agy'] as const

/** The plug-in in which they get them. */
export const AGENT_INTEGRATION_PLUGIN_NAME = 'quilfen-terminal-skill'

export const AGENT_INTEGRATION_SKILLS = [
  'quilfen-terminal-control',
  'quilfen-browser-control',
  'quilfen-browser-review',
  'quilfen-change-review',
] as const

export type AgentIntegrationProvider = (typeof AGENT_INTEGRATION_PROVIDERS)[number]
export type AgentIntegrationSkill = (typeof AGENT_INTEGRATION_SKILLS)[number]

export interface AgentIntegrationStatus {
  provider: string
  installedSkills: string[]
}
