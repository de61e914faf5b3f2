import { randomBytes } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'

interface Tool {
  name: string
  namespace?: string
}

interface OfferedTool {
  name?: string
  type?: string
  tools?: Tool[]
  functionDeclarations?: Tool[]
}

/** What is read of a request, whichever vendor's it is. */
export interface ModelRequest {
  model?: string
  messages?: unknown[]
  input?: { tools?: OfferedTool[] }[]
  contents?: unknown[]
  tools?: OfferedTool[]
  output_config?: { format?: unknown }
  text?: { format?: unknown }
}

export interface Answer {
  text: string
  wordMs: number
  call?: { tool: Tool; input: object | string }
}

interface Vendor {
  pathEnd: string
  read(request: ModelRequest): { turns: unknown; tools: Tool[]; wantsJson: boolean }
  limitHeaders?(): Record<string, string>
  events(answer: Answer, request: ModelRequest): AsyncGenerator<object>
}

/**
 * How Anthropic, OpenAI and Google stream an answer. Each costs 100 fresh and 40 cached input tokens and 7 output
 * tokens; 12 % of the short limit are used, and 34 % of the long one.
 */
export const VENDORS: Vendor[] = [
  {
    pathEnd: '/messages',
    read: ({ messages, tools = [], output_config }) => ({
      turns: messages,
      tools: tools.map(({ name = '' }) => ({ name })),
      wantsJson: Boolean(output_config?.format),
    }),
    limitHeaders: () => ({
      'anthropic-ratelimit-unified-status': 'allowed',
      'anthropic-ratelimit-unified-5h-utilization': '0.12',
      'anthropic-ratelimit-unified-5h-reset': inSeconds(3600),
      'anthropic-ratelimit-unified-7d-utilization': '0.34',
      'anthropic-ratelimit-unified-7d-reset': inSeconds(86400),
    }),
    async *events(answer, { model }) {
      const usage = {
        input_tokens: 100,
        cache_read_input_tokens: 40,
        cache_creation_input_tokens: 0,
        output_tokens: 1,
      }
      const message = { id: newId('msg'), type: 'message', role: 'assistant', model, content: [], usage }
      yield { type: 'message_start', message }
      yield { type: 'content_block_start', index: 0, content_block: { type: 'text', text: '' } }
      for await (const text of words(answer)) {
        yield { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text } }
      }
      yield { type: 'content_block_stop', index: 0 }
      if (answer.call) {
        const block = { type: 'tool_use', id: newId('toolu'), name: answer.call.tool.name, input: {} }
        const delta = { type: 'input_json_delta', partial_json: JSON.stringify(answer.call.input) }
        yield { type: 'content_block_start', index: 1, content_block: block }
        yield { type: 'content_block_delta', index: 1, delta }
        yield { type: 'content_block_stop', index: 1 }
      }
      const delta = { stop_reason: answer.call ? 'tool_use' : 'end_turn' }
      yield { type: 'message_delta', delta, usage: { output_tokens: 7 } }
      yield { type: 'message_stop' }
    },
  },
  {
    pathEnd: '/responses',
    read: ({ input = [], tools = [], text }) => ({
      turns: input,
      tools: [...tools, ...input.flatMap(item => item.tools ?? [])].flatMap(
        (tool): Tool | Tool[] =>
          tool.tools?.map(({ name }) => ({ name, namespace: tool.name })) ?? {
            name: tool.name ?? tool.type!,
          },
      ),
      wantsJson: Boolean(text?.format),
    }),
    limitHeaders: () => ({
      'x-codex-primary-used-percent': '12',
      'x-codex-primary-window-minutes': '300',
      'x-codex-primary-reset-at': inSeconds(3600),
      'x-codex-secondary-used-percent': '34',
      'x-codex-secondary-window-minutes': '10080',
      'x-codex-secondary-reset-at': inSeconds(86400),
    }),
    async *events(answer) {
      const id = newId('resp')
      const message = { type: 'message', id: newId('msg'), role: 'assistant', content: [] }
      yield { type: 'response.created', response: { id } }
      yield { type: 'response.output_item.added', item: message }
      for await (const delta of words(answer)) {
        yield { type: 'response.output_text.delta', item_id: message.id, delta }
      }
      const content = [{ type: 'output_text', text: answer.text }]
      yield { type: 'response.output_item.done', item: { ...message, content } }
      if (answer.call) {
        const { tool, input } = answer.call
        const call =
          typeof input === 'string'
            ? { type: 'custom_tool_call', input }
            : { type: 'function_call', arguments: JSON.stringify(input) }
        yield { type: 'response.output_item.done', item: { call_id: newId('call'), ...tool, ...call } }
      }
      const usage = {
        input_tokens: 140,
        input_tokens_details: { cached_tokens: 40 },
        output_tokens: 7,
        output_tokens_details: { reasoning_tokens: 2 },
        total_tokens: 147,
      }
      yield { type: 'response.completed', response: { id, usage } }
    },
  },
  {
    pathEnd: ':streamGenerateContent',
    read: ({ contents, tools = [] }) => ({
      turns: contents,
      tools: tools.flatMap(group => group.functionDeclarations ?? []),
      wantsJson: false,
    }),
    async *events(answer) {
      for await (const text of words(answer)) {
        yield { candidates: [{ content: { role: 'model', parts: [{ text }] } }] }
      }
      const { call } = answer
      yield geminiEnd(call ? { functionCall: { name: call.tool.name, args: call.input } } : { text: '' })
    },
  },
]

export function geminiEnd(part: object): object {
  return {
    candidates: [{ content: { role: 'model', parts: [part] }, finishReason: 'STOP' }],
    usageMetadata: {
      promptTokenCount: 140,
      cachedContentTokenCount: 40,
      candidatesTokenCount: 7,
      totalTokenCount: 147,
    },
  }
}

async function* words({ text, wordMs }: Answer): AsyncGenerator<string> {
  for (const word of text.split(/(?<= )/)) yield await sleep(wordMs, word)
}

function newId(prefix: string): string {
  return `${prefix}_${randomBytes(12).toString('hex')}`
}

function inSeconds(seconds: number): string {
  return String(Math.round(Date.now() / 1000) + seconds)
}
