import type { ServiceSnapshot, SessionTab } from '../workspaces/snapshot'
import { liveAgentsOfTabs } from '../workspaces/snapshot-lookups'

/** The workspace id is empty for the temporary tabs. */
export function conversationTitleKey(workspaceId: string, provider: string, sessionId: string): string {
  return [workspaceId, provider, sessionId].join('\0')
}

/** What the user calls a conversation comes before what its agent calls it. */
export function agentSessionTitle(name: string | undefined, historyTitle: string | undefined): string | null {
  return name?.trim() || historyTitle?.trim() || null
}

/**
 * A text for each workspace with known conversations, and under the empty id for the temporary tabs. It changes
 * whenever one of their titles may have.
 */
export function titleSignatures(snapshot: ServiceSnapshot | null): Map<string, string> {
  if (!snapshot) return new Map()
  const scopes = [...snapshot.workspaces, { id: '', sessionTabs: snapshot.temporaryTabs }]
  const signatures = scopes.map(({ id, sessionTabs }) => [id, signatureOf(sessionTabs)] as const)
  return new Map(signatures.filter(([, signature]) => signature !== ''))
}

function signatureOf(tabs: readonly SessionTab[]): string {
  return liveAgentsOfTabs(tabs)
    .flatMap(({ agent: { kind, sessionId, state } }) => (sessionId ? [`${kind}:${sessionId}:${state}`] : []))
    .sort()
    .join('|')
}
