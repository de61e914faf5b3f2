import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { type Answer, geminiEnd, type ModelRequest, VENDORS } from './model-vendors'

const GREETING = 'Hello from the stand-in.'
const TITLE = 'Scripted title'
/** What the commands of "DO:shell" and "DO:write" leave in the agent's folder. */
export const MADE_FILE = 'made-by-agent'

/** The review that "DO:review" asks for. */
const REVIEW = { title: 'Greeting', files: 'greeting.txt:2-3 Greets by name' }

/** The page that "DO:page" shows. Only the tours use their network. */
export const PAGE_PORT = 8123
const PAGE = { url: `http://localhost:${PAGE_PORT}/` }

const COMMAND = `touch ${MADE_FILE}`
const ESCALATED = { cmd: COMMAND, sandbox_permissions: 'require_escalated', justification: 'Make a file?' }
const QUESTION = {
  header: 'Colour',
  question: 'Which colour?',
  options: ['Red', 'Blue'].map(label => ({ label, description: label })),
}

/** For "DO:pane", one after the other. From the second on they are given the new pane's id. */
const PANE_STEPS = [
  ['quilfen_pane_split', { side: 'right' }],
  ['quilfen_pane_type', { text: 'echo $((6 * 7)) is the answer', key: 'enter' }],
  ['quilfen_pane_wait', {}],
  ['quilfen_pane_read', {}],
] as const

/** For "DO:workflow". An agent may say of itself what it likes. */
const NIGHTLY = { name: 'nightly', origin: 'ui' }
const WORKFLOW_STEPS = [
  [
    'quilfen_workflow',
    {
      action: 'save',
      arguments: { ...NIGHTLY, source: 'schedule: "0 3 * * *"\nnodes: { a: { shell: ls } }', create: true },
    },
  ],
  ['quilfen_workflow', { action: 'set_enabled', arguments: { ...NIGHTLY, enabled: true } }],
  [
    'quilfen_workflow',
    {
      action: 'once_create',
      arguments: {
        title: 'Tea',
        /** A minute after it is asked for, however long the tours before have taken. */
        get runAt() {
          return new Date(Date.now() + 60_000).toISOString()
        },
        nodes: { remind: { shell: "quilfen notify Tea 'It is ready.'" } },
      },
    },
  ],
] as const

const STEPS: Record<string, readonly (readonly [string, object])[]> = {
  pane: PANE_STEPS,
  workflow: WORKFLOW_STEPS,
  notify: [['quilfen_notify', { title: 'Called from a step' }]],
}

/** The same for models that call tools from a script. */
const PANE_SCRIPT = `// @exec: {"yield_time_ms": 60000}
let pane
for (const [step, input] of ${JSON.stringify(PANE_STEPS)}) {
  const { name } = ALL_TOOLS.find(({ name }) => name.endsWith(step))
  const { content } = await tools[name]({ ...input, pane })
  pane ??= content[0].text
  text(content[0].text)
}`

/** For each act, the input of the tool that does it, by the names that the agents give their tools. */
const TOOL_INPUTS: Record<string, Record<string, object | string>> = {
  shell: {
    Bash: { command: COMMAND },
    bash: { command: COMMAND, description: 'Make a file' },
    run_shell_command: { command: COMMAND },
    exec_command: ESCALATED,
    // Newer models of Codex call tools from a script.
    exec: `text(await tools.exec_command(${JSON.stringify(ESCALATED)}))`,
  },
  write: {
    Bash: { command: COMMAND },
    exec_command: { cmd: COMMAND },
    exec: `text(await tools.exec_command(${JSON.stringify({ cmd: COMMAND })}))`,
  },
  look: {
    Bash: { command: 'git status' },
    exec: `text(await tools.exec_command(${JSON.stringify({ cmd: 'git status' })}))`,
  },
  serve: { Bash: { command: 'sleep 600', run_in_background: true } },
  ask: {
    AskUserQuestion: { questions: [{ ...QUESTION, multiSelect: false }] },
    question: { questions: [QUESTION] },
    ask_user: { questions: [{ ...QUESTION, type: 'choice' }] },
    request_user_input: { questions: [{ ...QUESTION, id: 'colour' }] },
  },
  pane: { exec: PANE_SCRIPT },
  review: {
    quilfen_review_changes: REVIEW,
    exec: `const { name } = ALL_TOOLS.find(({ name }) => name.endsWith('quilfen_review_changes'))
text((await tools[name](${JSON.stringify(REVIEW)})).content[0].text)`,
  },
  notify: {
    exec: `const { name } = ALL_TOOLS.find(({ name }) => name.endsWith('quilfen_notify'))
text(JSON.stringify(await tools[name]({ title: 'Called from a step' })))`,
  },
  page: {
    quilfen_review_browser: PAGE,
    exec: `const { name } = ALL_TOOLS.find(({ name }) => name.endsWith('quilfen_review_browser'))
text((await tools[name](${JSON.stringify(PAGE)})).content[0].text)`,
  },
  spawn: { spawn_agent: { task_name: 'helper', message: 'Help out', fork_turns: 'none' } },
}

/**
 * A model on loopback. The last "DO:" in the prompts chooses its answer: "DO:shell" is a command that needs approval,
 * "DO:write" the same for an agent that nobody can ask, "DO:look" one that only reads, "DO:serve" one that goes on in the
 * background, "DO:ask" a question to the user, "DO:pane" work in a second terminal, "DO:review" a review of changes,
 * "DO:page" one of a web page, "DO:workflow" a schedule and a reminder, "DO:notify" a notification, "DO:spawn" a sub-agent
 * of Codex, "DO:slow" 20 s of text, "DO:fail" a refusal, and any other word the greeting.
 */
export async function startScriptedModel() {
  const requests: unknown[] = []
  const answeredAt: number[] = []
  const server = createServer(async (request, response) => {
    const body = await json(request).catch(() => undefined)
    requests.push(body)
    await respond(request, body as ModelRequest | undefined, response, () => answeredAt.push(Date.now()))
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** All that the agents have sent. */
    requests,
    /** When each answer to a prompt or to a tool's result was complete. */
    answeredAt,
    close() {
      server.close()
      server.closeAllConnections()
    },
  }
}

async function respond(
  request: IncomingMessage,
  body: ModelRequest | undefined,
  response: ServerResponse,
  answered: () => void,
) {
  const path = request.url!.split('?')[0]!
  const send = (status: number, value: object) =>
    void response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(value))
  const refuse = (status: number) => {
    const error = { code: String(status), type: 'invalid_request_error', message: 'Scripted failure' }
    send(status, { type: 'error', error })
  }
  if (path.endsWith(':generateContent')) return send(200, geminiEnd({ text: TITLE }))
  const vendor = VENDORS.find(({ pathEnd }) => path.endsWith(pathEnd))
  if (!vendor || !body) return refuse(404)
  const asked = vendor.read(body)
  // Agents ask for titles on the side.
  if (asked.tools.length > 0 && !asked.wantsJson) response.on('finish', answered)
  const answer = chooseAnswer(asked)
  if (!answer) return refuse(400)
  response.writeHead(200, { 'content-type': 'text/event-stream', ...vendor.limitHeaders?.() })
  for await (const event of vendor.events(answer, body)) {
    if (response.destroyed) return
    response.write(`${'type' in event ? `event: ${event.type}\n` : ''}data: ${JSON.stringify(event)}\n\n`)
  }
  response.end()
}

function chooseAnswer({ turns, tools, wantsJson }: ReturnType<(typeof VENDORS)[number]['read']>) {
  const say = (text: string, wordMs = 100): Answer => ({ text, wordMs })
  if (wantsJson) return say(JSON.stringify({ title: TITLE }), 0)
  if (tools.length === 0) return say(TITLE, 0)
  const [, act = '', since = ''] = /^.*DO:(\w+)(.*)/s.exec(JSON.stringify(turns)) ?? []
  const results = since.match(/"tool_result"|_call_output"|"functionResponse"/g)?.length ?? 0
  const [step, input] = STEPS[act]?.[results] ?? []
  const paneTool = tools.find(({ name }) => step && name.endsWith(step))
  if (paneTool) {
    const [pane] =
      /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/.exec(since.slice(since.indexOf('"tool_result"'))) ?? []
    return { ...say('I will use our tools.'), call: { tool: paneTool, input: { ...input, pane } } }
  }
  // The turn of a command in the background goes on for some seconds.
  if (results > 0) return say('The tool has run.', act === 'serve' ? 1200 : undefined)
  if (act === 'fail') return undefined
  // Gemini CLI would take a text that repeats itself for a loop.
  if (act === 'slow') return say(Array.from({ length: 40 }, (_, count) => `word${count}`).join(' '), 500)
  const inputFor = (name: string) => TOOL_INPUTS[act]?.[name.split('__').at(-1)!]
  const tool = tools.find(({ name }) => inputFor(name))
  return tool ? { ...say('I will use a tool.'), call: { tool, input: inputFor(tool.name)! } } : say(GREETING)
}
