import { Server } from '@modelcontextprotocol/sdk/server/index.js'
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js'
import { CallToolRequestSchema, ListToolsRequestSchema, type Tool } from '@modelcontextprotocol/sdk/types.js'
import { LOOKING_ACTIONS, MUTATING_ACTIONS, WAYS_ON } from '../../domain/browser-automation/browser-command'
import { errorMessage } from '../../domain/error-message'
import { InTurnByKey } from '../../domain/in-turn'
import { versions } from '../../generated/versions'
import { nameProcess } from '../../infrastructure/name-process'
import { withAbsolutePaths } from './absolute-paths'
import { askForAnswer, pageActionOf } from './ask-service'
import { faultIn, isOperation, OPERATIONS, type OperationName, type Parameter } from './operations'
import type { OperationCall, ToolAnswer } from './tool-messages'

/** Some agents tell their model this alone, and the tools only when it looks for them. */
const INSTRUCTIONS =
  'Opens, uses, reads and closes terminals beside your own, where the user can watch. Sees and uses the web page that the user has connected to you. Shows the user files, asks them to review changes, and notifies them. Sets reminders, and runs commands and agents on schedules.'

const STEP_INSTRUCTIONS = 'Notifies the user.'

/**
 * Agents start this in every terminal, whether it is one of ours or not. Elsewhere each tool answers in one sentence
 * why it cannot act.
 */
export async function serveMcp(): Promise<void> {
  nameProcess('quilfen-tools')
  // A workflow's step can do nothing else.
  const isStep = process.env.QUILFEN_STEP_KEY !== undefined
  const server = new Server(
    { name: 'quilfen', version: versions.agentIntegration },
    { capabilities: { tools: {} }, instructions: isStep ? STEP_INSTRUCTIONS : INSTRUCTIONS },
  )
  const names = new Map(
    Object.keys(OPERATIONS)
      .filter(isOperation)
      .filter(name => name === 'notify' || !isStep)
      .map(name => [toolName(name), name]),
  )
  server.setRequestHandler(ListToolsRequestSchema, () => ({
    tools: [...names].map(([tool, name]) => describe(tool, name)),
  }))
  server.setRequestHandler(CallToolRequestSchema, async ({ params }, { signal }) => {
    try {
      const name = names.get(params.name)
      if (!name) throw new Error(`There is no tool "${params.name}".`)
      const { text, picture } = await askInTurn(name, params.arguments ?? {}, signal)
      const image = { type: 'image' as const, data: picture ?? '', mimeType: 'image/png' }
      return { content: [{ type: 'text', text: text || 'Done.' }, ...(picture ? [image] : [])] }
    } catch (error) {
      return { content: [{ type: 'text', text: errorMessage(error) }], isError: true }
    }
  })
  await server.connect(new StdioServerTransport())
}

const turns = new InTurnByKey()
/** What has gone wrong in the page since the agent last saw it. It may have tried to look, and could not. */
let pageFailure: { error: unknown; isUnseen?: boolean } | undefined

/**
 * Some agents call several tools at once, and mean them in this order. But nothing waits for the end of a command, nor
 * terminals for a web page: agents may share this server with helpers of theirs.
 */
async function askInTurn(
  name: OperationName,
  given: Record<string, unknown>,
  signal: AbortSignal,
): Promise<ToolAnswer> {
  const ask = async () => askForAnswer(readCall(name, given), true, signal)
  if (name === 'browser') return takePageStep(pageActionOf(given), ask)
  if (name !== 'pane wait') return turns.run(name === 'review browser' ? 'page' : 'machine', ask)
  await turns.run('machine', async () => {})
  return ask()
}

/**
 * Else a form would be sent without what could not be filled in. No pause between two steps tells that the agent has read
 * of the failure: it may have asked for both at once, and its user allows one after the other.
 */
function takePageStep(action: unknown, ask: () => Promise<ToolAnswer>): Promise<ToolAnswer> {
  const knownFailure = pageFailure
  const isActing = MUTATING_ACTIONS.includes(action) && action !== 'wait'
  const isLook = LOOKING_ACTIONS.includes(action)
  return turns.run('page', async () => {
    // A look that was on its way already when the step failed is no answer to the failure.
    const isAnswer = isLook
      ? pageFailure === knownFailure
      : // A page that cannot be seen any more can still be left.
        pageFailure?.isUnseen && WAYS_ON.includes(action)
    if (isLook && isAnswer && pageFailure) pageFailure.isUnseen = true
    try {
      if (pageFailure && isActing && !isAnswer)
        throw new Error(
          `Nothing was done, since a step before this one has failed: ${errorMessage(pageFailure.error)}`,
        )
      const answer = await ask()
      if (isAnswer) pageFailure = undefined
      return answer
    } catch (error) {
      if (isLook) throw error
      pageFailure ??= { error }
      throw new Error(`${errorMessage(error)}\nNothing more is done in the page until you have looked at it.`)
    }
  })
}

/** Such as "quilfen_pane_split". */
function toolName(name: OperationName): string {
  return `quilfen_${name.replace(' ', '_')}`
}

function describe(tool: string, name: OperationName): Tool {
  const takes: [string, Parameter][] = Object.entries(OPERATIONS[name].takes)
  return {
    name: tool,
    description: OPERATIONS[name].about,
    inputSchema: {
      type: 'object',
      properties: Object.fromEntries(takes.map(([key, parameter]) => [key, schemaOf(parameter)])),
      required: takes.filter(([, { place }]) => place === 'first').map(([key]) => key),
      additionalProperties: false,
    },
  }
}

function schemaOf({ type, about }: Parameter): object {
  if (type === 'number') return { type: 'integer', minimum: 1, description: about }
  if (type === 'record') return { type: 'object', description: about }
  if (type === 'measure') return { type: 'number', description: about }
  if (type === 'switch') return { type: 'boolean', description: about }
  if (type === 'paths') return { type: 'array', items: { type: 'string' }, description: about }
  return { type: 'string', description: about, ...(typeof type === 'object' ? { enum: type } : {}) }
}

function readCall(name: OperationName, given: Record<string, unknown>): OperationCall {
  const fault = faultIn(name, given)
  if (fault) throw new Error(fault)
  const takes: Record<string, Parameter> = OPERATIONS[name].takes
  const absolute = Object.entries(given).map(([key, value]) => [
    key,
    withAbsolutePaths(takes[key]!.type, value),
  ])
  return { verb: name, given: Object.fromEntries(absolute) } as OperationCall
}
