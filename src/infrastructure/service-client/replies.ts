import type { ReplyBodies as PlainBodies } from '../wire/reply-bodies'
import { soundSnapshot, soundTab, soundWorkspace } from './sound-snapshot'
import type { DecodedTerminalSnapshot } from './terminal-grid'

export interface ReplyBodies extends PlainBodies {
  terminalSnapshot: DecodedTerminalSnapshot
}

/** A reply as the schema decodes it. At most one of the bodies is there. */
export interface Reply extends Partial<ReplyBodies> {
  requestId: string
  error: { code: string; message: string } | null
}

/** The reply with its records as everybody may rely on them. */
export function soundReply(reply: Reply): Reply {
  const { snapshot, workspace, sessionTab } = reply
  if (snapshot) return { ...reply, snapshot: soundSnapshot(snapshot) }
  if (workspace) return { ...reply, workspace: soundWorkspace(workspace) }
  return sessionTab ? { ...reply, sessionTab: soundTab(sessionTab) } : reply
}

export function responseBody<Key extends keyof ReplyBodies>(reply: Reply, key: Key): ReplyBodies[Key] {
  const body = reply[key] as ReplyBodies[Key] | undefined
  if (body === undefined) throw new Error(`Service response is missing ${key}.`)
  return body
}
