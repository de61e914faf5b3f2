/*
 * Answers two requests about agent commands through `programs`: validation passes its failure on
 * by throwing, and the Codex check looks for the flag in the program's help.
 */
import { CODEX_NO_DAEMON_FLAG } from '../../domain/agents/codex-daemon'
import type { RequestHandlers } from '../requests/requests'
import type { AgentPrograms } from './agent-programs'

export function agentCommandRequests(programs: AgentPrograms) {
  return {
    async validateAgentCommand({ command }) {
      await programs.validate(command)
    },

    async checkCodexNoDaemon({ command }) {
      const help = await programs.run('codex', command, ['--help'])
      return { codexNoDaemonSupport: { supported: help.includes(CODEX_NO_DAEMON_FLAG) } }
    },
  } satisfies Partial<RequestHandlers>
}
