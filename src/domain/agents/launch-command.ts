import { shellArgument } from '../terminals/shell-argument'
import type { LaunchAgent } from './launch-agents'

/** These would take a plain word for something else, or would answer it and end. */
const PROMPT_FLAGS: Partial<Record<LaunchAgent, string>> = { agy: '-i', gemini: '-i', opencode: '--prompt' }

/** The line that starts an agent in a shell, with a first question if there is one. */
export function launchCommand(command: string, prompt = '', agent: LaunchAgent = 'claude-code'): string {
  // Quotes do not keep control characters from the shell's line editor.
  const question = prompt.replace(/[\s\x00-\x1f\x7f-\x9f]+/g, ' ').trim()
  return question ? [command, ...wordsBefore(question, agent), quoteOverLines(question)].join(' ') : command
}

function wordsBefore(question: string, agent: LaunchAgent): string[] {
  // Pi before version 1 refuses "--".
  if (agent === 'pi' && !question.startsWith('-')) return []
  // Behind "--" a question may begin with a dash, and no option of the command takes it.
  return [PROMPT_FLAGS[agent] ?? '--']
}

/**
 * The line is typed while the shell is still starting, and until then a terminal drops what goes beyond 1,024 bytes in
 * a line (4,096 on Linux). So a long question goes on behind a backslash, still as one word.
 */
function quoteOverLines(question: string): string {
  return question
    .match(/.{1,200}/gu)!
    .map(shellArgument)
    .join('\\\n')
}
