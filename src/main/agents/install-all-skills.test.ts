/*
 * Runs installAllSkills against small fake clients: one that knows only the agents it is given,
 * and one where codex fails for a reason other than a missing command.
 */
import { expect, test } from 'vitest'
import type { AgentIntegrationProvider } from '../../domain/agents/agent-integration'
import { installAllSkills } from './install-all-skills'

test('agents that the machine does not have are passed over, unless it has none, and a failure holds up no other', async () => {
  const machineWith = (...installed: AgentIntegrationProvider[]) => ({
    setAgentIntegrationSkill: async (provider: AgentIntegrationProvider, skill: string) => {
      if (installed.includes(provider)) return { provider, installedSkills: [skill] }
      const failure = new Error(`This machine does not know the command: ${provider}`)
      // The name is what sets a missing agent apart from a real refusal.
      throw Object.assign(failure, { name: 'COMMAND_NOT_FOUND' })
    },
  })
  expect(await installAllSkills(machineWith('claude-code'))).toMatchObject([{ provider: 'claude-code' }])
  // The dot matches no line break, so the pattern demands one line for each agent, in this order.
  await expect(installAllSkills(machineWith())).rejects.toThrow(/codex\n.*claude-code\n.*agy$/)

  const tried: string[] = []
  const setAgentIntegrationSkill = async (provider: string) => {
    tried.push(provider)
    if (provider === 'codex') throw new Error('Its settings cannot be read.')
    return { provider, installedSkills: [] }
  }
  await expect(installAllSkills({ setAgentIntegrationSkill })).rejects.toThrow('Its settings cannot be read.')
  // Providers repeat in the list when there are several skills, so the set reduces it to who was
  // tried.
  expect([...new Set(tried)]).toEqual(['codex', 'claude-code', 'agy'])
})
