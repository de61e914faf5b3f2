/*
 * Installs the skills for the known agents through one client, a call at a time, and gathers one
 * status for each provider. Failures are sorted into two lists and judged only after the loop.
 */
import {
  AGENT_INTEGRATION_PROVIDERS,
  AGENT_INTEGRATION_SKILLS,
  type AgentIntegrationStatus,
} from '../../domain/agents/agent-integration'
import { errorMessage } from '../../domain/error-message'
import { isCommandNotFoundError } from '../../domain/service/service-failures'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'

/** Passes over agents that the machine does not have, unless it has none. One that fails holds up no other. */
export async function installAllSkills(
  client: Pick<ServiceClient, 'setAgentIntegrationSkill'>,
): Promise<AgentIntegrationStatus[]> {
  const statuses = new Map<string, AgentIntegrationStatus>()
  const [missing, refused]: [string[], string[]] = [[], []]
  for (const provider of AGENT_INTEGRATION_PROVIDERS) {
    try {
      for (const skill of AGENT_INTEGRATION_SKILLS) {
        // Each answer replaces the one before, so the last successful skill gives the status. A
        // failure leaves the inner loop and skips the provider's remaining skills.
        statuses.set(provider, await client.setAgentIntegrationSkill(provider, skill, true))
      }
    } catch (failure) {
      const reasons = isCommandNotFoundError(failure) ? missing : refused
      reasons.push(errorMessage(failure))
    }
  }
  // A real refusal throws even when other agents succeeded; what was installed for them is not
  // undone.
  if (refused.length > 0) throw new Error(refused.join('\n'))
  if (statuses.size === 0) throw new Error(missing.join('\n'))
  return [...statuses.values()]
}
