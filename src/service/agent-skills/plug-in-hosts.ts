import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { AgentIntegrationProvider, AgentIntegrationSkill } from '../../domain/agents/agent-integration'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { errorMessage } from '../../domain/error-message'
import { parseJson } from '../../domain/parse-json'
import { askDisk } from '../../infrastructure/ask-disk'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import type { Saves } from '../files/documents/saves'
import { readRevision } from '../files/revision'
import type { StateFile } from '../state/state-file'
import { withoutStatusLine, withStatusLine } from './claude-status-line'
import { MARKETPLACE, marketplaceFiles, PLUG_IN, plugInFiles } from './plug-in'

/** An agent that takes our plug-in. Whatever needs its program fails with a sentence that names it. */
export interface PlugInHost {
  /** Where the agent reads the plug-in. Undefined when it has none. */
  ownFolder(): Promise<string | undefined>
  /** Puts a plug-in with these skills in the place of the former one. */
  install(skills: readonly AgentIntegrationSkill[], isFirst: boolean): Promise<void>
  remove(): Promise<void>
}

const LISTED_PLUG_IN = `${PLUG_IN}@${MARKETPLACE}`

/** `folder` is for what the agents install from. */
export function plugInHosts(
  home: string,
  folder: string,
  programs: AgentPrograms,
  settings: StateFile<AgentSettings>,
  saves: Saves,
): Record<AgentIntegrationProvider, PlugInHost> {
  const tool = join(home, '.local/bin/quilfen')

  const codex = (...words: string[]) =>
    programs.run('codex', settings.value.codexResumeCommand, ['plugin', ...words])
  const claude = (...words: string[]) =>
    programs.run('claude-code', settings.value.claudeResumeCommand, ['plugin', ...words])

  const layOut = async (provider: 'codex' | 'claude-code', skills: readonly AgentIntegrationSkill[]) => {
    const marketplace = join(folder, provider)
    await writeFolder(marketplace, marketplaceFiles(provider))
    await writeFolder(join(marketplace, PLUG_IN), plugInFiles(provider, skills, tool))
    return marketplace
  }
  const forget = async (provider: 'codex' | 'claude-code', run: typeof codex) => {
    // Without the plug-in it means nothing, and the user may have removed it.
    await run('marketplace', 'remove', MARKETPLACE).catch(() => {})
    await rm(join(folder, provider), { recursive: true, force: true })
  }

  const isListedByClaude = async () => {
    const path = join(home, '.claude/plugins/installed_plugins.json')
    const list = await askDisk(path, () => readFile(path, 'utf8').catch(() => ''))
    const { plugins } = (parseJson(list) ?? {}) as { plugins?: Record<string, unknown[]> }
    return Boolean(plugins?.[LISTED_PLUG_IN]?.length)
  }
  const changeClaudeSettings = async (change: typeof withStatusLine) => {
    const path = join(home, '.claude/settings.json')
    const revision = await readRevision(path)
    const changed = change(await readFile(path, 'utf8').catch(() => ''))
    if (changed === undefined) return
    // Whoever has written meanwhile keeps what they wrote: the limits are worth no quarrel.
    await saves
      .save(path, revision, Buffer.from(changed), '')
      .catch(error => console.error(`Cannot change ${path}:`, errorMessage(error)))
  }

  const antigravityFolder = join(home, '.gemini/config/plugins', PLUG_IN)

  return {
    codex: {
      async ownFolder() {
        const versions = join(home, '.codex/plugins/cache', MARKETPLACE, PLUG_IN)
        const [version] = await askDisk(versions, () => readdir(versions).catch(() => []))
        return version && join(versions, version)
      },
      async install(skills) {
        await programs.find('codex', settings.value.codexResumeCommand)
        await codex('marketplace', 'add', await layOut('codex', skills))
        await codex('add', LISTED_PLUG_IN)
      },
      async remove() {
        await codex('remove', LISTED_PLUG_IN)
        await forget('codex', codex)
      },
    },

    'claude-code': {
      // Its list names a copy, which it does not need.
      ownFolder: async () => ((await isListedByClaude()) ? join(folder, 'claude-code', PLUG_IN) : undefined),
      async install(skills, isFirst) {
        await programs.find('claude-code', settings.value.claudeResumeCommand)
        const marketplace = await layOut('claude-code', skills)
        // With a plug-in in its list it would keep the old copy.
        if (await isListedByClaude()) await claude('uninstall', LISTED_PLUG_IN)
        await claude('marketplace', 'add', marketplace)
        await claude('install', LISTED_PLUG_IN)
        if (isFirst) await changeClaudeSettings(withStatusLine)
      },
      async remove() {
        await claude('uninstall', LISTED_PLUG_IN)
        await forget('claude-code', claude)
        await changeClaudeSettings(withoutStatusLine)
      },
    },

    agy: {
      ownFolder: async () => antigravityFolder,
      async install(skills) {
        await programs.find('agy', settings.value.launchCommands.agy ?? '')
        await writeFolder(antigravityFolder, plugInFiles('agy', skills, tool))
      },
      remove: () => rm(antigravityFolder, { recursive: true }),
    },
  }
}

/** With these texts, and nothing else. */
async function writeFolder(folder: string, files: Record<string, string>): Promise<void> {
  await rm(folder, { recursive: true, force: true })
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), text)
  }
}
