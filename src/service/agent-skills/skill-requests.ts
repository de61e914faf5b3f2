/*
 * Answers the requests that show and change an agent's skills. Names arrive as plain strings and
 * are looked up in the known lists before anything is changed, so an unknown one fails with an
 * invalid argument.
 */
import {
  AGENT_INTEGRATION_PROVIDERS,
  AGENT_INTEGRATION_SKILLS,
  type AgentIntegrationProvider,
} from '../../domain/agents/agent-integration'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { AgentSkills } from './agent-skills'

export function skillRequests(skills: AgentSkills) {
  const status = async (provider: AgentIntegrationProvider) => ({
    agentIntegrationStatus: { provider, installedSkills: await skills.installed(provider) },
  })

  return {
    getAgentIntegrationStatus: ({ provider }) => status(requireProvider(provider)),

    async setAgentIntegrationSkill({ provider: asked, skill: name, installed }) {
      const provider = requireProvider(asked)
      // The found element has the narrow type that `install` and `remove` take, so no cast is
      // needed.
      const skill = AGENT_INTEGRATION_SKILLS.find(skill => skill === name)
      if (!skill) throw invalidArgument(`There is no such skill: ${name}`)
      await (installed ? skills.install(provider, skill) : skills.remove(provider, skill))
      // Read again after the change, so the answer tells what is installed and not what was asked
      // for.
      return status(provider)
    },
  } satisfies Partial<RequestHandlers>
}

function requireProvider(name: string): AgentIntegrationProvider {
  const provider = AGENT_INTEGRATION_PROVIDERS.find(provider => provider === name)
  if (!provider) throw invalidArgument(`This agent takes no skills: ${name}`)
  return provider
}
