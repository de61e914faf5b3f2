import { stripVTControlCharacters } from 'node:util'
import { agentDisplayName } from '../../../domain/agents/agent-catalog'
import { parseJson } from '../../../domain/parse-json'
import { fillIn } from '../../../domain/workflows/references'
import { absolutePlaces } from '../../absolute-places'
import { type AgentTask, agentCommand } from './agent-command'
import { readAgentEvents } from './agent-events'
import { claudeLimits } from './claude-limits'
import { codexLimits } from './codex-limits'
import { type AttemptResult, MOST_OUTPUT_BYTES, type StepAttempt } from './step-attempt'

const LONGEST_COMPLAINT = 2000

interface AgentProgram {
  path: string
  variables: Record<string, string>
  claudeFolder: string
}

/** Runs a coding agent without a terminal. `identified` hears of its conversation as soon as that is known. */
export async function runAgent(
  task: AgentTask,
  program: AgentProgram,
  tool: string,
  attempt: StepAttempt,
  identified: (sessionId: string) => void,
): Promise<AttemptResult> {
  const { log, values } = attempt
  const prompt = fillIn(task.prompt, values.valueOf)
  const limits = await limitsOf(task, program, attempt)
  const command = agentCommand(task, prompt + limits.instructions, tool, limits.words, attempt.timeoutMs)
  if (command.sessionId) identified(command.sessionId)
  log.add(Buffer.from(`${prompt.trimEnd()}\n`))
  log.say('events:')

  const events = readAgentEvents(task.provider)
  let complaint = ''
  let known = command.sessionId
  const exitCode = await attempt.run(
    [program.path, ...command.words],
    { ...program.variables, ...limits.variables },
    command.input,
    (output, stream) => {
      log.add(output)
      if (stream === 'complaint') complaint = (complaint + output).slice(-LONGEST_COMPLAINT)
      else events.add(output)
      const { sessionId } = events.outcome
      if (sessionId && sessionId !== known) identified(sessionId)
      known = sessionId ?? known
    },
  )
  events.finish()

  const { answer, failure } = events.outcome
  if (exitCode === 0 && answer !== undefined && !failure) return { exitCode, output: readAnswer(answer) }
  const lastWords = stripVTControlCharacters(complaint).trim().split('\n').at(-1)
  const name = agentDisplayName(task.provider)
  const ending =
    exitCode === 0 ? `${name} ended without an answer.` : `${name} ended with status ${exitCode}.`
  return { exitCode, failure: failure || lastWords || ending }
}

async function limitsOf(
  { provider, permission }: AgentTask,
  { claudeFolder, variables }: AgentProgram,
  { folder, scratch }: StepAttempt,
) {
  if (permission === 'full' || provider === 'agy') return { words: [], variables: {}, instructions: '' }
  const limits =
    provider === 'claude'
      ? await claudeLimits(claudeFolder, folder, scratch, permission)
      : await codexLimits(folder)
  // Many a profile has "./node_modules/.bin" there, where a stranger's folder can hold a Git of its own.
  const PATH = absolutePlaces(variables.PATH!)
  return { instructions: '', ...limits, variables: { ...limits.variables, PATH } }
}

/** Models like to put their JSON into a block of code. */
function readAnswer(answer: string): unknown {
  const text = Buffer.from(answer).toString('utf8', 0, MOST_OUTPUT_BYTES)
  const [, block] = /^```(?:json)?\n(.*)\n```$/s.exec(text.trim()) ?? []
  return parseJson(block ?? text) ?? { text }
}
