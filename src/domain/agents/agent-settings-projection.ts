import type { AppPreferences } from '../preferences/app-preferences'
import type { AgentSettings } from './agent-settings'
import { DEFAULT_LAUNCH_COMMANDS, type LaunchAgent, perLaunchAgent } from './launch-agents'

/**
 * The preferences as they hold on a machine, whose service keeps the commands and skill folders of its agents. Until it
 * has told them, those of no other machine hold there.
 */
export function applyAgentSettings(
  preferences: AppPreferences,
  settings: AgentSettings | null,
): AppPreferences {
  if (!settings) {
    const skillDiscoveryPaths = { codex: [], 'claude-code': [], agy: [] }
    return { ...preferences, agentResumeCommands: DEFAULT_LAUNCH_COMMANDS, skillDiscoveryPaths }
  }
  return {
    ...preferences,
    agentResumeCommands: perLaunchAgent(agent => agentCommandOn(settings, agent)),
    skillDiscoveryPaths: {
      codex: settings.codexSkillDiscoveryPaths,
      'claude-code': settings.claudeSkillDiscoveryPaths,
      agy: settings.agySkillDiscoveryPaths,
    },
  }
}

/** What starts the agent on the machine with these settings. */
export function agentCommandOn(settings: AgentSettings, agent: LaunchAgent): string {
  const commands: Record<string, string | undefined> = {
    ...settings.launchCommands,
    codex: settings.codexResumeCommand,
    'claude-code': settings.claudeResumeCommand,
    pi: settings.piResumeCommand,
  }
  return commands[agent] || DEFAULT_LAUNCH_COMMANDS[agent]
}

/** What the machine's service is to keep of the preferences. */
export function agentSettingsFromPreferences(
  version: string,
  { agentResumeCommands, skillDiscoveryPaths }: AppPreferences,
): AgentSettings {
  const { codex, 'claude-code': claude, pi, ...launchCommands } = agentResumeCommands
  return {
    version,
    codexResumeCommand: codex,
    claudeResumeCommand: claude,
    piResumeCommand: pi,
    labelModes: {},
    codexSkillDiscoveryPaths: skillDiscoveryPaths.codex,
    claudeSkillDiscoveryPaths: skillDiscoveryPaths['claude-code'],
    agySkillDiscoveryPaths: skillDiscoveryPaths.agy,
    launchCommands,
  }
}
