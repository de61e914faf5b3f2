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

/** How each agent runs without a terminal, and with no more access than the step has. `tool` is the path of `quilfen`. */
export function agentCommand(task: AgentTask, prompt: string, tool: string, timeoutMs: number): AgentCommand {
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
          '-c',
          `mcp_servers.quilfen=${server}`,
          '-s',
          task.permission === 'full' ? 'danger-full-access' : task.permission,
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

/** What the user allows in their own settings stays allowed. Without these tools, that cannot be a change of files. */
const CLAUDE_ACCESS: Record<AgentTask['permission'], string[]> = {
  'read-only': ['--permission-mode=dontAsk', '--disallowedTools=Edit,Write,NotebookEdit'],
  'workspace-write': ['--permission-mode=acceptEdits', '--permission-prompts=none'],
  full: ['--permission-mode=bypassPermissions'],
}
