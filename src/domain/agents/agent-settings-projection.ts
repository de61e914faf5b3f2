import type { AppPreferences } from '../preferences/app-preferences'
import type { AgentSettings } from './agent-settings'
import { DEFAULT_LAUNCH_COMMANDS, perLaunchAgent } from './launch-agents'

/** The preferences as they hold on a machine, whose service keeps the commands and skill folders of its agents. */
export function applyAgentSettings(preferences: AppPreferences, settings: AgentSettings): AppPreferences {
  const commands: Record<string, string | undefined> = {
    ...settings.launchCommands,
    codex: settings.codexResumeCommand,
    'claude-code': settings.claudeResumeCommand,
    pi: settings.piResumeCommand,
  }
  return {
    ...preferences,
    agentResumeCommands: perLaunchAgent(agent => commands[agent] || DEFAULT_LAUNCH_COMMANDS[agent]),
    skillDiscoveryPaths: {
      codex: settings.codexSkillDiscoveryPaths,
      'claude-code': settings.claudeSkillDiscoveryPaths,
      agy: settings.agySkillDiscoveryPaths,
    },
  }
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
