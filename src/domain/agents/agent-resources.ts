import { cleanFilePath, containsFilePath, isAbsolutePathText, parentFolderPath } from '../files/paths'
import { shownName } from '../files/shown-name'

/** A file with which people teach their agents: a skill, or a rule that always holds. */
export interface AgentResource {
  path: string
  name: string
  /** The agent's name. */
  provider: string
  scope: 'global' | 'workspace'
  /** What goes when the skill is deleted. Without it, the skill is part of a plug-in, or nothing to be deleted here. */
  deletePath?: string
  plugin?: AgentPlugin
}

export interface AgentPlugin {
  name: string
  rootPath: string
  /** Some lie where deleting them would take much else along, and ours leaves where it was installed. */
  isDeletable: boolean
}

export const MAX_DISCOVERY_PATHS = 32

export function agentResourceKey({ provider, path }: AgentResource): string {
  return `${provider}:${path}`
}

/** A skill's file is always called the same, so its folder names it. */
export function agentResourceName({ name, path }: AgentResource): string {
  return shownName(name === 'SKILL.md' ? parentFolderPath(path) : path)
}

/** Drops duplicates, keeping the last, and sorts by file name, then agent. */
export function dedupeAgentResources(found: readonly AgentResource[]): AgentResource[] {
  const byKey = new Map(found.map(resource => [agentResourceKey(resource), resource]))
  return [...byKey.values()].toSorted(
    (one, other) => one.name.localeCompare(other.name) || one.provider.localeCompare(other.provider),
  )
}

/** Whether nothing is lost but the path itself. `kept` are folders that must stay, such as the home folder. */
export function isDeletable(path: string, kept: readonly string[]): boolean {
  const clean = cleanFilePath(path)
  return !kept.some(folder => containsFilePath(clean, cleanFilePath(folder)))
}

export type DiscoveryPaths =
  { paths: string[] } | { fault: 'tooManyPaths' } | { fault: 'relativePath'; path: string }

/** One path for each line, as the user has written them. */
export function parseDiscoveryPaths(text: string): DiscoveryPaths {
  const paths = [...new Set(text.split(/\r?\n/).map(line => line.trim()))].filter(path => path !== '')
  if (paths.length > MAX_DISCOVERY_PATHS) return { fault: 'tooManyPaths' }
  const relative = paths.find(path => !/^~(?:$|[/\\])/.test(path) && !isAbsolutePathText(path))
  return relative === undefined ? { paths } : { fault: 'relativePath', path: relative }
}

/** Where Claude Code has put a plug-in that it lists, if that is below the home folder. */
export function claudePluginFolder(install: unknown, home: string): string | undefined {
  const { scope, installPath } = (install ?? {}) as Record<string, unknown>
  if (scope !== 'user' || typeof installPath !== 'string' || !installPath.startsWith('/')) return undefined
  const [folder, root] = [cleanFilePath(installPath), cleanFilePath(home)]
  return folder !== root && containsFilePath(root, folder) ? folder : undefined
}
