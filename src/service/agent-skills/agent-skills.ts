import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import {
  AGENT_INTEGRATION_PROVIDERS,
  type AgentIntegrationProvider,
  WRITTEN_AGENT_SKILLS,
  type WrittenAgentSkill,
} from '../../domain/agents/agent-integration'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { InTurn } from '../../domain/in-turn'
import { parseJson } from '../../domain/parse-json'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import type { Saves } from '../files/documents/saves'
import { readRevision } from '../files/revision'
import { Failure } from '../requests/failure'
import type { StateFile } from '../state/state-file'
import { withoutStatusLine, withStatusLine } from './claude-status-line'
import { MARKETPLACE, marketplaceFiles, PLUG_IN, plugInFiles, SKILL_TEXTS, skillFile } from './plug-in'

const LISTED_PLUG_IN = `${PLUG_IN}@${MARKETPLACE}`

/**
 * Installs our skills into the agents, which get them in one plug-in each. What is installed is what lies in the agent's
 * own folder: people also remove plug-ins by other ways.
 */
export class AgentSkills {
  private readonly turns = new InTurn()

  constructor(
    private readonly home: string,
    /** For what the agents install from. */
    private readonly folder: string,
    private readonly programs: AgentPrograms,
    private readonly settings: StateFile<AgentSettings>,
    private readonly saves: Saves,
  ) {}

  async installed(provider: AgentIntegrationProvider): Promise<WrittenAgentSkill[]> {
    const folder = await this.ownFolder(provider)
    const names = folder ? await readdir(join(folder, 'skills')).catch(() => []) : []
    return WRITTEN_AGENT_SKILLS.filter(skill => names.includes(skill))
  }

  /** Two changes at once would undo each other. */
  async install(provider: AgentIntegrationProvider, skill: WrittenAgentSkill): Promise<void> {
    await this.turns.run(async () => {
      const present = await this.installed(provider)
      await this.replace(
        provider,
        WRITTEN_AGENT_SKILLS.filter(other => other === skill || present.includes(other)),
      )
      // It may keep its settings in another folder than the usual one.
      if (!(await this.installed(provider)).includes(skill))
        throw new Failure('NOT_INSTALLED', `The skill is not in the agent's usual folder: ${skill}`)
    })
  }

  async remove(provider: AgentIntegrationProvider, skill: WrittenAgentSkill): Promise<void> {
    await this.turns.run(async () => {
      const present = await this.installed(provider)
      if (!present.includes(skill)) return
      await this.replace(
        provider,
        present.filter(other => other !== skill),
      )
    })
  }

  /** The agents keep copies, which a new build of the service has to replace when it words something else. */
  async renew(): Promise<void> {
    for (const provider of AGENT_INTEGRATION_PROVIDERS) {
      const folder = await this.ownFolder(provider)
      for (const skill of await this.installed(provider)) {
        const text = await readFile(join(folder!, skillFile(skill)), 'utf8').catch(() => '')
        if (text !== SKILL_TEXTS[skill]) await this.install(provider, skill)
      }
    }
  }

  private async replace(
    provider: AgentIntegrationProvider,
    skills: readonly WrittenAgentSkill[],
  ): Promise<void> {
    const files = plugInFiles(provider, skills, join(this.home, '.local/bin/quilfen'))
    if (provider === 'agy') {
      await this.programs.find('agy', this.settings.value.launchCommands.agy ?? 'agy')
      const folder = this.antigravityFolder()
      await rm(folder, { recursive: true, force: true })
      if (skills.length > 0) await writeFiles(folder, files)
      return
    }

    const { codexResumeCommand, claudeResumeCommand } = this.settings.value
    const command = provider === 'codex' ? codexResumeCommand : claudeResumeCommand
    const run = (...words: string[]) => this.programs.run(provider, command, ['plugin', ...words])
    await this.programs.find(provider, command)
    const marketplace = join(this.folder, provider)
    // Claude Code says that it has the plug-in, and keeps its old copy.
    if (provider === 'claude-code' && (await this.ownFolder(provider))) await run('uninstall', LISTED_PLUG_IN)
    if (skills.length === 0) {
      if (provider === 'codex') await run('remove', LISTED_PLUG_IN)
      // Without the plug-in it means nothing, and the user may have removed it.
      await run('marketplace', 'remove', MARKETPLACE).catch(() => {})
      await rm(marketplace, { recursive: true, force: true })
      if (provider === 'claude-code') await this.changeClaudeSettings(withoutStatusLine)
      return
    }
    await rm(marketplace, { recursive: true, force: true })
    await writeFiles(marketplace, marketplaceFiles(provider))
    await writeFiles(join(marketplace, PLUG_IN), files)
    await run('marketplace', 'add', marketplace)
    await run(provider === 'codex' ? 'add' : 'install', LISTED_PLUG_IN)
    if (provider === 'claude-code') await this.changeClaudeSettings(withStatusLine)
  }

  private async changeClaudeSettings(change: (text: string) => string | undefined): Promise<void> {
    const path = join(this.home, '.claude/settings.json')
    const revision = await readRevision(path)
    const changed = change(await readFile(path, 'utf8').catch(() => ''))
    // Whoever has written meanwhile keeps what they wrote: the limits are worth no quarrel.
    if (changed !== undefined) await this.saves.save(path, revision, Buffer.from(changed), '')
  }

  /** Where the agent keeps its copy of the plug-in. Undefined when it has none. */
  private async ownFolder(provider: AgentIntegrationProvider): Promise<string | undefined> {
    switch (provider) {
      case 'agy':
        return this.antigravityFolder()
      case 'codex': {
        const versions = join(this.home, '.codex/plugins/cache', MARKETPLACE, PLUG_IN)
        const [version] = await readdir(versions).catch(() => [])
        return version && join(versions, version)
      }
      case 'claude-code': {
        const path = join(this.home, '.claude/plugins/installed_plugins.json')
        const list = parseJson(await readFile(path, 'utf8').catch(() => '')) as InstalledPlugIns | undefined
        return list?.plugins?.[LISTED_PLUG_IN]?.[0]?.installPath
      }
    }
  }

  private antigravityFolder(): string {
    return join(this.home, '.gemini/config/plugins', PLUG_IN)
  }
}

interface InstalledPlugIns {
  plugins?: Record<string, { installPath?: string }[]>
}

async function writeFiles(folder: string, files: Record<string, string>): Promise<void> {
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), text)
  }
}
