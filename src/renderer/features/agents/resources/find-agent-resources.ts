/*
 * Finds skills and rule files by listing folders through `quilfen` and returns flat, deduplicated
 * lists. Skills come from fixed folders per agent, from plug-ins and from the user's discovery
 * paths; rules come from fixed file names and one rules folder. Each discovery makes its own
 * `listInTurns`, which bounds the parallel requests and shares listings between overlapping
 * searches. Folders and manifests that cannot be read count as empty, so one bad place does not
 * fail the rest.
 */
import {
  AGENT_INTEGRATION_PLUGIN_NAME,
  AGENT_INTEGRATION_PROVIDERS,
  type AgentIntegrationProvider as Agent,
} from '../../../../domain/agents/agent-integration'
import {
  type AgentPlugin,
  type AgentResource,
  claudePluginFolder,
  dedupeAgentResources,
  isDeletable,
} from '../../../../domain/agents/agent-resources'
import { launchAgentName } from '../../../../domain/agents/launch-agents'
import type { FileEntry } from '../../../../domain/files/file-records'
import {
  baseName,
  childFilePath,
  cleanFilePath,
  containsFilePath,
  parentFolderPath,
} from '../../../../domain/files/paths'
import { parseJson } from '../../../../domain/parse-json'
import { fieldsOf, isPlainRecord } from '../../../../domain/plain-record'
import type { SkillDiscoveryPaths } from '../../../../domain/preferences/app-preferences'
import { refusalWhenLeft } from '../../../model/state/still-shown'

type Scope = AgentResource['scope']

/** Where to look: in the home folder, and in one workspace. */
export interface ResourcePlaces {
  home: string
  /** The root of the chosen workspace, if there is one. */
  workspace: string | undefined
  /** The home folder and the roots of all workspaces, which no button here may delete. */
  kept: readonly string[]
}

/** A connection answers its requests within a time, and a home folder has thousands of folders below it. */
const MOST_LISTINGS_AT_ONCE = 16

/**
 * Relative to the root of a plug-in. The presence of this file is what makes a folder a plug-in
 * for that agent.
 */
const MANIFESTS = {
  codex: '.codex-plugin/plugin.json',
  'claude-code': '.claude-plugin/plugin.json',
  agy: 'plugin.json',
} as const satisfies Record<keyof SkillDiscoveryPaths, string>

/** The skills that the agents read. What cannot be listed or read has none. */
export async function discoverSkills(
  { home, workspace, kept }: ResourcePlaces,
  discoveryPaths: SkillDiscoveryPaths,
): Promise<AgentResource[]> {
  // Shared by the searches below, so a folder reached by several ways is requested once. It lasts
  // for this call only, so a refresh lists anew.
  const list = listInTurns()
  const at = (folder: string, path: string) => childFilePath(folder, path)

  const skillFolders: [Agent, Scope, string][] = [
    ['codex', 'global', at(home, '.codex/skills')],
    ['claude-code', 'global', at(home, '.claude/skills')],
    ['agy', 'global', at(home, '.gemini/config/skills')],
  ]
  if (workspace) {
    skillFolders.push(
      ['codex', 'workspace', at(workspace, '.codex/skills')],
      ['claude-code', 'workspace', at(workspace, '.claude/skills')],
      ['agy', 'workspace', at(workspace, '.agents/skills')],
    )
  }
  // A '~' is replaced only when it stands alone or before a slash: with home '/h', '~/x' becomes
  // '/h/x' and '~x/y' stays. The replacement is a function so that a '$' in the home path is taken
  // literally.
  const furtherFolders = AGENT_INTEGRATION_PROVIDERS.flatMap(agent =>
    discoveryPaths[agent].map((path): [Agent, string] => [
      agent,
      cleanFilePath(path.replace(/^~(?=\/|$)/, () => home)),
    ]),
  )
  // Needed as a whole before the search starts, because `standalone` checks a skill's folder
  // against all roots and not just its own.
  const roots = [...skillFolders.map(([, , root]) => root), ...furtherFolders.map(([, root]) => root)]

  // `depth` is the number of levels still to go down. With 2, root/a/b/SKILL.md is found and
  // root/a/b/c/SKILL.md is not. Linked folders are not entered, which also keeps a link to a
  // parent from leading in circles.
  const findSkillFiles = async (folder: string, depth: number): Promise<FileEntry[]> => {
    const entries = await list(folder)
    const folders = entries.filter(
      ({ isDirectory, isSymlink, name }) => depth > 0 && isDirectory && !isSymlink && name !== '.system',
    )
    const below = await Promise.all(folders.map(({ path }) => findSkillFiles(path, depth - 1)))
    return [...entries.filter(isSkillFile), ...below.flat()]
  }
  // Looks in the listing of the parent and opens nothing. The listed path must match `path`
  // exactly.
  const isFile = async (path: string) =>
    (await list(parentFolderPath(path))).some(entry => entry.path === path && !entry.isDirectory)

  const standalone = async (agent: Agent, scope: Scope, root: string, depth: number) => {
    const files = await findSkillFiles(root, depth)
    return files.map(({ path, name }): AgentResource => {
      // With a root '/h/s', the file '/h/s/a/SKILL.md' would be deleted with its folder '/h/s/a',
      // but '/h/s/SKILL.md' alone, as its folder is the root.
      const folder = parentFolderPath(path)
      // A skill without a folder of its own must not take others along. It may be found by way of an outer root.
      const deletePath = roots.some(root => containsFilePath(folder, root)) ? path : folder
      const found = { path, name, provider: launchAgentName(agent), scope }
      // Without `deletePath` the resource can still be listed and previewed.
      return isDeletable(deletePath, kept) ? { ...found, deletePath } : found
    })
  }
  const inPlugin = async (agent: Agent, scope: Scope, rootPath: string, name: string) => {
    // Claude Code goes on with ours when its copy is gone.
    const isOurs = name === AGENT_INTEGRATION_PLUGIN_NAME
    // Whether deletion is offered is recorded on the plug-in. Its skills get no `deletePath`, as
    // they belong to the whole.
    const plugin: AgentPlugin = { name, rootPath, isDeletable: !isOurs && isDeletable(rootPath, kept) }
    const files = await findSkillFiles(at(rootPath, 'skills'), 3)
    return files.map(({ path, name }): AgentResource => {
      return { path, name, provider: launchAgentName(agent), scope, plugin }
    })
  }

  const inPluginFolder = async (agent: Agent, scope: Scope, folder: string) => {
    const entries = await list(folder)
    const found = entries
      .filter(({ isDirectory, isSymlink }) => isDirectory && !isSymlink)
      .map(async ({ path, name }) => {
        const manifest = at(path, MANIFESTS[agent])
        // A subfolder without a manifest contributes nothing, even if it holds skills.
        return (await isFile(manifest))
          ? inPlugin(agent, scope, path, await readPluginManifestName(manifest, name))
          : []
      })
    return (await Promise.all(found)).flat()
  }
  const inClaudeList = async () => {
    const listed = await readRecord(at(home, '.claude/plugins/installed_plugins.json'))
    const plugins = isPlainRecord(listed.plugins) ? Object.entries(listed.plugins) : []
    // One entry that is not an array makes the whole list count as unreadable, and it also backs
    // the cast below.
    if (!plugins.every(([, installs]) => Array.isArray(installs))) return []
    const found = plugins.flatMap(([id, installs]) =>
      (installs as unknown[]).map(async install => {
        const folder = claudePluginFolder(install, home)
        // The list alone is not enough: an install counts only if its manifest is really there.
        if (!folder || !(await isFile(at(folder, MANIFESTS['claude-code'])))) return []
        // An id 'a@b' gives the name 'a'. One that begins with '@' gives an empty name, so the
        // folder's name is used.
        return inPlugin('claude-code', 'global', folder, id.split('@')[0] || baseName(folder))
      }),
    )
    return (await Promise.all(found)).flat()
  }
  const inDiscoveryPath = async (agent: Agent, folder: string) => {
    const manifest = at(folder, MANIFESTS[agent])
    // A discovery path may be a plug-in itself or just a folder of skills. The latter is searched
    // one level deeper than the fixed folders.
    return (await isFile(manifest))
      ? inPlugin(agent, 'global', folder, await readPluginManifestName(manifest, baseName(folder)))
      : standalone(agent, 'global', folder, 3)
  }

  // Promise.all keeps the order of its input whichever search ends first, so
  // `dedupeAgentResources` gets the places in the same order each time.
  const found = await Promise.all([
    ...skillFolders.map(([agent, scope, root]) => standalone(agent, scope, root, 2)),
    inPluginFolder('codex', 'global', at(home, 'plugins')),
    inClaudeList(),
    inPluginFolder('agy', 'global', at(home, '.gemini/config/plugins')),
    ...(workspace ? [inPluginFolder('agy', 'workspace', at(workspace, '.agents/plugins'))] : []),
    ...furtherFolders.map(([agent, folder]) => inDiscoveryPath(agent, folder)),
  ])
  return dedupeAgentResources(found.flat())
}

/** The files of rules that the agents read. */
export async function discoverRules({ home, workspace }: ResourcePlaces): Promise<AgentResource[]> {
  const list = listInTurns()
  const candidates: [Agent, Scope, string, string][] = [
    ['codex', 'global', home, '.codex/AGENTS.md'],
    ['claude-code', 'global', home, '.claude/CLAUDE.md'],
    ['agy', 'global', home, '.gemini/config/GEMINI.md'],
    ['agy', 'global', home, '.gemini/config/AGENTS.md'],
  ]
  if (workspace) {
    candidates.push(
      ['codex', 'workspace', workspace, 'AGENTS.md'],
      ['claude-code', 'workspace', workspace, 'CLAUDE.md'],
      ['agy', 'workspace', workspace, 'GEMINI.md'],
      ['agy', 'workspace', workspace, 'AGENTS.md'],
      ['codex', 'workspace', workspace, '.codex/AGENTS.md'],
      ['claude-code', 'workspace', workspace, '.claude/CLAUDE.md'],
    )
  }
  const asRules = (entries: readonly FileEntry[], agent: Agent, scope: Scope) =>
    entries
      .filter(({ isDirectory }) => !isDirectory)
      .map(({ path, name }): AgentResource => ({ path, name, provider: launchAgentName(agent), scope }))

  // Lists the parent of each candidate instead of opening the file, so a missing file simply
  // matches no entry. Candidates in the same folder share one listing.
  const found = candidates.map(async ([agent, scope, root, file]) => {
    const path = childFilePath(root, file)
    const entries = await list(parentFolderPath(path))
    return asRules(
      entries.filter(entry => entry.path === path),
      agent,
      scope,
    )
  })
  // Only direct entries of this folder are taken, with '.md' in any case. `asRules` drops a folder
  // that happens to be named that way.
  const ownFolder = workspace ? await list(childFilePath(workspace, '.agents/rules')) : []
  const further = ownFolder.filter(({ name }) => /\.md$/i.test(name))
  return dedupeAgentResources([...(await Promise.all(found)).flat(), ...asRules(further, 'agy', 'workspace')])
}

function isSkillFile({ isDirectory, name }: FileEntry): boolean {
  return !isDirectory && name.toLowerCase() === 'skill.md'
}

/** Lists each folder once, a few at a time. One that cannot be listed is empty. */
function listInTurns(): (folder: string) => Promise<readonly FileEntry[]> {
  // Holds promises and not results, so a second request for a folder that is still being listed
  // joins the first.
  const listings = new Map<string, Promise<readonly FileEntry[]>>()
  const lanes = Array.from({ length: MOST_LISTINGS_AT_ONCE }, () => Promise.resolve())
  const refuseWhenLeft = refusalWhenLeft()
  return folder => {
    const known = listings.get(folder)
    if (known) return known
    // Spreads new folders over the lanes in turn: the first goes to lane 0, the 16th to lane 15,
    // and the 17th waits behind the first. A lane runs one request at a time, so at most 16 are
    // under way.
    const lane = listings.size % MOST_LISTINGS_AT_ONCE
    // The check runs when the turn comes, not when the folder is asked for. If it throws, no
    // request is sent and the listing is empty.
    const listing = lanes[lane]!.then(refuseWhenLeft)
      .then(() => quilfen.listDirectory(folder))
      .then(
        ({ entries }) => entries,
        () => [],
      )
    // Cannot reject, since a failure has already become an empty list. A rejected lane would block
    // the folders queued behind it.
    lanes[lane] = listing.then(() => {})
    listings.set(folder, listing)
    return listing
  }
}

async function readPluginManifestName(manifest: string, fallback: string): Promise<string> {
  const { name } = await readRecord(manifest)
  // A name that is missing, not a string or blank gives way to the fallback.
  return typeof name === 'string' && name.trim() !== '' ? name : fallback
}

async function readRecord(path: string): Promise<Record<string, unknown>> {
  // A file that cannot be opened becomes undefined here, so callers get a record without the
  // fields they look for instead of a rejection.
  const file = await quilfen.openFile(path).catch(() => undefined)
  const record = file && parseJson(new TextDecoder().decode(file.content))
  return fieldsOf(record)
}
