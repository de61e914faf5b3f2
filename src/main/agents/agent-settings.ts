/*
 * Checks agent settings that arrive as an unknown value and builds a new record from the fields it
 * knows. Each helper returns a usable value or throws, so one bad field refuses the settings as a
 * whole.
 */
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { requireIntegerString, requireObject } from '../hub/validators'

/** Agents whose commands came after the first three and share one record. */
const AGENTS_WITH_LAUNCH_COMMAND = ['agy', 'gemini', 'cursor-agent', 'opencode']
const MOST_PATHS = 32
const LONGEST_PATH = 2048

/**
 * Launch commands and the agy paths may be missing and then count as empty, while the Codex and
 * Claude paths must be sent. Fields not named here do not get through.
 */
export function requireAgentSettings(value: unknown): AgentSettings {
  const settings = requireObject(value)
  const command = (name: string) => requireCommand(settings[name], `Invalid ${name}.`)
  return {
    codexResumeCommand: command('codexResumeCommand'),
    claudeResumeCommand: command('claudeResumeCommand'),
    piResumeCommand: command('piResumeCommand'),
    launchCommands: requireLaunchCommands(settings.launchCommands ?? {}),
    version: requireIntegerString(settings.version, 'agentSettingsVersion'),
    codexSkillDiscoveryPaths: requirePaths(settings.codexSkillDiscoveryPaths, 'Codex'),
    claudeSkillDiscoveryPaths: requirePaths(settings.claudeSkillDiscoveryPaths, 'Claude'),
    agySkillDiscoveryPaths: requirePaths(settings.agySkillDiscoveryPaths ?? [], 'Antigravity'),
    labelModes: {},
  }
}

/** Trimmed. */
export function requireCommand(value: unknown, refusal: string): string {
  // Anything but a string is treated as blank, so one test refuses both. ' codex ' becomes
  // 'codex', and a string of spaces throws.
  const command = typeof value === 'string' ? value.trim() : ''
  if (command === '') throw new Error(refusal)
  return command
}

function requireLaunchCommands(value: unknown): Record<string, string> {
  const refusal = 'Invalid agent launch command.'
  // One unknown agent or blank command refuses the whole record. An empty record is fine and gives
  // an empty one.
  const commands = Object.entries(requireObject(value)).map(([agent, command]) => {
    if (!AGENTS_WITH_LAUNCH_COMMAND.includes(agent)) throw new Error(refusal)
    return [agent, requireCommand(command, refusal)]
  })
  return Object.fromEntries(commands)
}

function requirePaths(value: unknown, agent: string): string[] {
  // The count is tested before the paths, so a list that is too long is not walked. Paths are not
  // trimmed: ' /a ' passes with its spaces, and they count towards the length.
  const arePaths =
    Array.isArray(value) &&
    value.length <= MOST_PATHS &&
    value.every(path => typeof path === 'string' && path.trim() !== '' && path.length <= LONGEST_PATH)
  if (!arePaths) throw new Error(`Invalid ${agent} skill discovery paths.`)
  return value
}
