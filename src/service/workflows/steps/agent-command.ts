import { randomUUID } from 'node:crypto'
import type { NodeTask } from '../../../domain/workflows/definition'

export type AgentTask = Extract<NodeTask, { kind: 'agent' }>

export interface AgentCommand {
  words: string[]
  /** On the agent's standard input. */
  input: string
  /** Where we choose it. */
  sessionId?: string
}

/**
 * How each agent runs without a terminal, and with no more access than the step has, whatever the user allows it elsewhere.
 * `tool` is the path of `quilfen`, and `limits` are words that hold it to its access.
 */
export function agentCommand(
  task: AgentTask,
  prompt: string,
  tool: string,
  limits: readonly string[],
  timeoutMs: number,
): AgentCommand {
  switch (task.provider) {
    case 'claude': {
      const sessionId = randomUUID()
      const server = { mcpServers: { quilfen: { command: tool, args: ['mcp'] } } }
      return {
        words: [
          '-p',
          '--output-format=stream-json',
          '--verbose',
          `--session-id=${sessionId}`,
          `--mcp-config=${JSON.stringify(server)}`,
          '--allowedTools=mcp__quilfen',
          ...limits,
          ...CLAUDE_ACCESS[task.permission],
          ...(task.model ? [`--model=${task.model}`] : []),
        ],
        input: prompt,
        sessionId,
      }
    }
    case 'codex': {
      const server = `{command=${JSON.stringify(tool)}, args=["mcp"], env_vars=["QUILFEN_STEP_KEY"], default_tools_approval_mode="approve"}`
      return {
        words: [
          'exec',
          '--json',
          '--skip-git-repo-check',
          '-c',
          'approval_policy=never',
          ...limits,
          '-c',
          `mcp_servers.quilfen=${server}`,
          ...(task.permission === 'full'
            ? ['-s', 'danger-full-access']
            : // Rules let commands out of the sandbox.
              ['-s', task.permission, '--ignore-rules', '-c', 'sandbox_workspace_write.writable_roots=[]']),
          ...(task.model ? ['-m', task.model] : []),
          '-',
        ],
        input: prompt,
      }
    }
    case 'agy':
      return {
        words: [
          '-p',
          prompt,
          '--output-format',
          'stream-json',
          '--print-timeout',
          `${Math.ceil(timeoutMs / 1000)}s`,
          '--dangerously-skip-permissions',
          ...(task.model ? ['--model', task.model] : []),
        ],
        input: '',
      }
  }
}

const CLAUDE_READS = 'Bash,Read,Glob,Grep,WebFetch,WebSearch'

/** Its own judgement lets commands pass that only read, or that change files in the step's folder. */
const CLAUDE_ACCESS = {
  'read-only': ['--permission-mode=dontAsk', `--tools=${CLAUDE_READS}`],
  'workspace-write': [
    '--permission-mode=acceptEdits',
    '--permission-prompts=none',
    `--tools=${CLAUDE_READS},Edit,Write,NotebookEdit`,
  ],
  full: ['--permission-mode=bypassPermissions'],
}
