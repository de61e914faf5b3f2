/*
 * Sends one call to the service as a line of JSON over a local socket, together with the pane that
 * the caller belongs to, and reads the reply until the connection ends. A failure in the reply and
 * a failure of the connection take the same way out: both become a `ToolReply` with a `failure`,
 * which is then thrown as an Error.
 */
import { createConnection } from 'node:net'
import { homedir } from 'node:os'
import { text } from 'node:stream/consumers'
import { isCodexDaemon } from '../../domain/agents/codex-daemon'
import { COMMAND_START_MS, longestCommandMs } from '../../domain/browser-automation/automation-relay'
import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'
import { findAncestors } from '../keeper/programs/foreground-process'
import { servicePaths } from '../service-paths'
import { DEFAULT_WAIT_SECONDS } from './operations'
import { shownVariables } from './pane-variables'
import type { ToolAnswer, ToolCall, ToolReply, ToolRequest } from './tool-messages'

const PATIENCE_MS = 30_000

/** Answers the service's text, and throws its failure. */
export async function askService(call: ToolCall): Promise<string> {
  return (await askForAnswer(call, false)).text
}

/** With `seesPictures` an answer can hold a picture. The service gives up a call that is cancelled. */
export async function askForAnswer(
  call: ToolCall,
  seesPictures: boolean,
  signal?: AbortSignal,
): Promise<ToolAnswer> {
  const { QUILFEN_PANE_ID = '', QUILFEN_PANE_KEY = '' } = await shownVariables(process.env)
  const request: ToolRequest = {
    ...call,
    paneId: QUILFEN_PANE_ID,
    paneKey: QUILFEN_PANE_KEY,
    stepKey: process.env.QUILFEN_STEP_KEY ?? '',
    isUnderCodexDaemon: (await findAncestors(process.pid)).some(({ words }) => isCodexDaemon(words)),
    seesPictures,
  }
  const socket = createConnection({ path: servicePaths(homedir()).toolSocket, signal })
  // Counts silence on the socket, so it has to outlast the work itself: a `pane wait` of 60
  // seconds gets 30,000 + 60,000 = 90,000 ms. The error has no code, so `explain` says that the
  // service did not answer.
  socket.setTimeout(PATIENCE_MS + workMs(call), () => socket.destroy(new Error('No answer')))
  socket.write(`${JSON.stringify(request)}\n`)
  // The catch covers the parsing too: an empty or broken reply is a SyntaxError without a code,
  // and reads as "did not answer".
  const reply: ToolReply = await text(socket).then(JSON.parse).catch(explain)
  if ('failure' in reply) throw new Error(reply.failure)
  return reply
}

/** How long the service may work on a call before it answers. */
function workMs({ verb, given }: ToolCall): number {
  if (verb === 'pane wait') return (given.seconds ?? DEFAULT_WAIT_SECONDS) * 1000
  if (verb !== 'browser') return 0
  return COMMAND_START_MS + longestCommandMs(pageActionOf(given))
}

/** What an agent wants to do with its page. */
export function pageActionOf({ json, action }: Record<string, unknown>): unknown {
  // With `json` given, its action counts and `action` is ignored.
  return json === undefined ? action : fieldsOf(parseJson(String(json))).action
}

function explain({ code }: NodeJS.ErrnoException): ToolReply {
  if (code === 'EPERM') return { failure: 'A sandbox keeps this command from reaching the Quillfen service.' }
  const isAway = code === 'ENOENT' || code === 'ECONNREFUSED'
  return { failure: `The Quillfen service ${isAway ? 'does not run on this machine' : 'did not answer'}.` }
}
