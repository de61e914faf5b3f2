/**
 * The commands with fields of their own win over `launchCommands`, and an empty one means the
 * default.
 */
export interface AgentSettings {
  version: string
  codexResumeCommand: string
  claudeResumeCommand: string
  piResumeCommand: string
  labelModes: Record<string, string>
  codexSkillDiscoveryPaths: string[]
  claudeSkillDiscoveryPaths: string[]
  agySkillDiscoveryPaths: string[]
  launchCommands: Record<string, string>
}
