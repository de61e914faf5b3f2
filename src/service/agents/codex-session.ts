import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { isCodexDaemon } from '../../domain/agents/codex-daemon'
import { isAgentSessionId } from '../../domain/agents/launch-agents'
import { findDescendants, findLockHolders, findOpenFiles } from '../keeper/programs/foreground-process'
import type { AgentRecord } from './agent-record'

const LOCK = /\/thread-writer-locks\/([^/]+)\.lock$/
/** A transcript tells who began it before the long instructions in its first line. */
const HEAD_BYTES = 8192

/**
 * Codex holds a lock for every conversation of its run, and makes it anew when it returns to one. The user's is the
 * newest that is not a sub-agent's.
 */
export async function findCodexSession(processId: number, agent: Readonly<AgentRecord>) {
  // The background server works for other panes, too.
  const children = (await findDescendants(processId, 1)).filter(({ words }) => !isCodexDaemon(words))
  const processIds = [processId, ...children.map(child => child.processId)]
  const files = (await Promise.all(processIds.map(findOpenFiles))).flat()
  for (const sessionId of await lockedSessions(files)) {
    const transcript = files.find(path => path.endsWith(`${sessionId}.jsonl`))
    // Nobody begins a conversation during a turn, so that is a sub-agent whose transcript is still to come.
    const isSubAgent = transcript
      ? await isOfSubAgent(transcript)
      : agent.state === 'WORKING' && agent.sessionId !== '' && agent.sessionId !== sessionId
    if (!isSubAgent) return sessionId
  }
  return undefined
}

/** Wherever it was started. Its background server keeps a conversation for a minute after the user has left it. */
export async function isOpenInCodex(home: string, sessionId: string): Promise<boolean> {
  return (await findHolders(home, sessionId)).length > 0
}

export async function isOpenInCodexDaemon(home: string, sessionId: string): Promise<boolean> {
  return (await findHolders(home, sessionId)).some(({ words }) => isCodexDaemon(words))
}

function findHolders(home: string, sessionId: string) {
  return findLockHolders(join(home, '.codex/thread-writer-locks', `${sessionId.toLowerCase()}.lock`))
}

/** Newest first. */
async function lockedSessions(files: readonly string[]): Promise<string[]> {
  const locks = []
  for (const path of files) {
    const sessionId = LOCK.exec(path)?.[1] ?? ''
    const found = isAgentSessionId('codex', sessionId) && (await stat(path).catch(() => undefined))
    if (found) locks.push({ sessionId, madeAtMs: found.mtimeMs })
  }
  return locks.sort((one, other) => other.madeAtMs - one.madeAtMs).map(({ sessionId }) => sessionId)
}

async function isOfSubAgent(transcript: string): Promise<boolean> {
  const head = await text(createReadStream(transcript, { end: HEAD_BYTES })).catch(() => '')
  return /^[^\n]*"source":\{"subagent"/.test(head)
}
