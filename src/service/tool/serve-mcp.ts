import { Server } from '@modelcontextprotocol/sdk/server/index.js'
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js'
import { CallToolRequestSchema, ListToolsRequestSchema, type Tool } from '@modelcontextprotocol/sdk/types.js'
import { errorMessage } from '../../domain/error-message'
import { InTurnByKey } from '../../domain/in-turn'
import { versions } from '../../generated/versions'
import { nameProcess } from '../../infrastructure/name-process'
import { withAbsolutePaths } from './absolute-paths'
import { askForAnswer } from './ask-service'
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
      const { text, picture } = await askInTurn(readCall(name, params.arguments ?? {}), signal)
      const image = { type: 'image' as const, data: picture ?? '', mimeType: 'image/png' }
      return { content: [{ type: 'text', text: text || 'Done.' }, ...(picture ? [image] : [])] }
    } catch (error) {
      return { content: [{ type: 'text', text: errorMessage(error) }], isError: true }
    }
  })
  await server.connect(new StdioServerTransport())
}

const turns = new InTurnByKey()
/** No model can have read an answer in less time. What comes by then was asked for together with that step. */
const READING_MS = 300
let pageFailedAt = Number.NEGATIVE_INFINITY

/**
 * Some agents call several tools at once, and mean them in this order. But nothing waits for the end of a command, nor
 * terminals for a web page: agents may share this server with helpers of theirs.
 */
async function askInTurn(call: OperationCall, signal: AbortSignal): Promise<ToolAnswer> {
  const ask = () => askForAnswer(call, true, signal)
  if (call.verb.endsWith('browser')) return takePageStep(ask)
  if (call.verb !== 'pane wait') return turns.run('machine', ask)
  await turns.run('machine', async () => {})
  return ask()
}

/** Else a form would be sent without what could not be filled in. Most agents wait for each answer before the next call. */
function takePageStep(ask: () => Promise<ToolAnswer>): Promise<ToolAnswer> {
  return turns.run('page', async () => {
    try {
      if (performance.now() - pageFailedAt < READING_MS)
        throw new Error(
          'Nothing was done, since a step before this one has failed. Inspect the page before you go on.',
        )
      return await ask()
    } catch (error) {
      pageFailedAt = performance.now()
      throw error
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
