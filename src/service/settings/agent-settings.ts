/*
 * Opens the stored settings of the agents and replaces them as a whole. A replacement is checked
 * for blank commands, then for its size, then for its version. It is set only after all three, so
 * a refused one changes nothing.
 */
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { isPlainRecord } from '../../domain/plain-record'
import { invalidArgument, staleRevision } from '../requests/failure'
import type { Requests } from '../requests/requests'
import { requireStorable } from '../state/require-storable'
import { StateFile } from '../state/state-file'
import { stringArray, stringValue } from '../state/value-readers'

const LARGEST_SETTINGS_BYTES = 1024 * 1024

type Replacement = Parameters<Requests['replaceAgentSettings']>[0]

export function openAgentSettings(path: string): StateFile<AgentSettings> {
  return new StateFile(path, FRESH_SETTINGS, readSettings)
}

/** Clients copy the commands into their own records, which refuse blank ones. */
export function replaceAgentSettings(
  settings: StateFile<AgentSettings>,
  { expectedVersion, ...replacement }: Replacement,
): void {
  const { codexResumeCommand, claudeResumeCommand, piResumeCommand, launchCommands } = replacement
  // With the launch commands of the fresh settings this makes seven texts: three resume commands
  // and four launch commands.
  const commands = [
    codexResumeCommand,
    claudeResumeCommand,
    piResumeCommand,
    ...Object.values(launchCommands),
  ]
  // Spaces alone count as blank too, while "codex --quiet" passes.
  if (commands.some(command => command.trim() === '')) throw invalidArgument('A command must not be empty.')
  requireStorable('the settings of the agents', replacement, LARGEST_SETTINGS_BYTES)
  if (expectedVersion !== settings.value.version) throw staleRevision()
  // The version is a number kept as text: "1" becomes "2", and a client that still sends "1" is
  // then refused by the check above. No await lies between check and set, so no other request can
  // come in between.
  settings.set({ ...replacement, version: String(Number(expectedVersion) + 1) })
}

const FRESH_SETTINGS: AgentSettings = {
  version: '1',
  codexResumeCommand: 'codex',
  claudeResumeCommand: 'claude',
  piResumeCommand: 'pi',
  labelModes: {},
  codexSkillDiscoveryPaths: [],
  claudeSkillDiscoveryPaths: [],
  agySkillDiscoveryPaths: [],
  launchCommands: { agy: 'agy', gemini: 'gemini', 'cursor-agent': 'cursor-agent', opencode: 'opencode' },
}

function readSettings(stored: unknown): AgentSettings {
  if (!isPlainRecord(stored)) throw new Error('The agent settings are no record.')
  return {
    version: stringValue(stored.version),
    codexResumeCommand: stringValue(stored.codexResumeCommand),
    claudeResumeCommand: stringValue(stored.claudeResumeCommand),
    piResumeCommand: stringValue(stored.piResumeCommand),
    labelModes: textMap(stored.labelModes),
    codexSkillDiscoveryPaths: stringArray(stored.codexSkillDiscoveryPaths),
    claudeSkillDiscoveryPaths: stringArray(stored.claudeSkillDiscoveryPaths),
    agySkillDiscoveryPaths: stringArray(stored.agySkillDiscoveryPaths),
    launchCommands: textMap(stored.launchCommands),
  }
}

function textMap(stored: unknown): Record<string, string> {
  // Anything that is no record counts as an empty map, so settings stored without this field do
  // not fail here.
  const entries = isPlainRecord(stored) ? Object.entries(stored) : []
  return Object.fromEntries(entries.map(([key, value]) => [key, stringValue(value)]))
}
