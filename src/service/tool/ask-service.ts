import { createConnection } from 'node:net'
import { homedir } from 'node:os'
import { text } from 'node:stream/consumers'
import { isCodexDaemon } from '../../domain/agents/codex-daemon'
import { findAncestors } from '../keeper/programs/foreground-process'
import { servicePaths } from '../service-paths'
import { DEFAULT_WAIT_SECONDS } from './operations'
import type { ToolCall, ToolReply, ToolRequest } from './tool-messages'

const PATIENCE_MS = 30_000

/** Answers the service's text, and throws its failure. */
export async function askService(call: ToolCall): Promise<string> {
  const request: ToolRequest = {
    ...call,
    paneId: process.env.QUILFEN_PANE_ID ?? '',
    paneKey: process.env.QUILFEN_PANE_KEY ?? '',
    stepKey: process.env.QUILFEN_STEP_KEY ?? '',
    isUnderCodexDaemon: (await findAncestors(process.pid)).some(({ words }) => isCodexDaemon(words)),
  }
  const socket = createConnection(servicePaths(homedir()).toolSocket)
  const waitMs = call.verb === 'pane wait' ? (call.given.seconds ?? DEFAULT_WAIT_SECONDS) * 1000 : 0
  socket.setTimeout(PATIENCE_MS + waitMs, () => socket.destroy(new Error('No answer')))
  socket.write(`${JSON.stringify(request)}\n`)
  const reply: ToolReply = await text(socket).then(JSON.parse).catch(explain)
  if ('failure' in reply) throw new Error(reply.failure)
  return reply.text
}

function explain({ code }: NodeJS.ErrnoException): ToolReply {
  if (code === 'EPERM') return { failure: 'A sandbox keeps this command from reaching the Quillfen service.' }
  const isAway = code === 'ENOENT' || code === 'ECONNREFUSED'
  return { failure: `The Quillfen service ${isAway ? 'does not run on this machine' : 'did not answer'}.` }
}
