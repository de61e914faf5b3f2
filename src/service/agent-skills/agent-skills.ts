import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import {
  AGENT_INTEGRATION_PROVIDERS,
  AGENT_INTEGRATION_SKILLS,
  type AgentIntegrationProvider,
  type AgentIntegrationSkill,
} from '../../domain/agents/agent-integration'
import { errorMessage } from '../../domain/error-message'
import { InTurn } from '../../domain/in-turn'
import { askDisk } from '../../infrastructure/ask-disk'
import { Failure } from '../requests/failure'
import { SKILL_TEXTS, skillFile } from './plug-in'
import type { PlugInHost } from './plug-in-hosts'

/**
 * Installs our skills into the agents, which get them in one plug-in each. What is installed is what lies in the agent's
 * own folder: people also remove plug-ins by other ways.
 */
export class AgentSkills {
  private readonly turns = new InTurn()

  constructor(private readonly hosts: Record<AgentIntegrationProvider, PlugInHost>) {}

  async installed(provider: AgentIntegrationProvider): Promise<AgentIntegrationSkill[]> {
    const folder = await this.hosts[provider].ownFolder()
    const skills = folder && join(folder, 'skills')
    const names = skills ? await askDisk(skills, () => readdir(skills).catch(() => [])) : []
    return AGENT_INTEGRATION_SKILLS.filter(skill => names.includes(skill))
  }

  async install(provider: AgentIntegrationProvider, skill: AgentIntegrationSkill): Promise<void> {
    await this.change(provider, present => [...present, skill])
    // The agent may keep its settings in another folder than the usual one.
    if (!(await this.installed(provider)).includes(skill))
      throw new Failure('NOT_INSTALLED', `The skill is not in the agent's usual folder: ${skill}`)
  }

  remove(provider: AgentIntegrationProvider, skill: AgentIntegrationSkill): Promise<void> {
    return this.change(provider, present => present.filter(other => other !== skill))
  }

  /** The agents keep copies, which a new build of the service has to replace when it words something else. */
  async renew(): Promise<void> {
    for (const provider of AGENT_INTEGRATION_PROVIDERS) {
      await this.renewIn(provider).catch(error =>
        console.error(`The skills of ${provider} cannot be renewed:`, errorMessage(error)),
      )
    }
  }

  private async renewIn(provider: AgentIntegrationProvider): Promise<void> {
    const folder = await this.hosts[provider].ownFolder()
    for (const skill of await this.installed(provider)) {
      const text = await readFile(join(folder!, skillFile(skill)), 'utf8').catch(() => '')
      if (text !== SKILL_TEXTS[skill]) await this.install(provider, skill)
    }
  }

  /** Two changes at once would undo each other. */
  private async change(
    provider: AgentIntegrationProvider,
    choose: (present: AgentIntegrationSkill[]) => AgentIntegrationSkill[],
  ): Promise<void> {
    await this.turns.run(async () => {
      const host = this.hosts[provider]
      const present = await this.installed(provider)
      const wanted = [...new Set(choose(present))]
      if (wanted.length > 0) await host.install(wanted, present.length === 0)
      else if (present.length > 0) await host.remove()
    })
  }
}
