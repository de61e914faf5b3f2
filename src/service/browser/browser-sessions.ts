import { randomUUID } from 'node:crypto'
import { hasComments, readBrowserReview } from '../../domain/browser/browser-review'
import { type BrowserSessionRecord, checkedBrowserSession } from '../../domain/browser/browser-session'
import { withoutOldestClosed } from '../../domain/browser/closed-sessions'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { parseWebAddress } from '../../domain/web-address'
import { entityNotFound, invalidArgument, staleRevision } from '../requests/failure'
import { requireStorable } from '../state/require-storable'
import { StateFile } from '../state/state-file'
import { ReviewFiles } from './review-files'

/** A review with its pictures may have 12 MiB, and a frame 16. */
const LARGEST_SESSION_BYTES = 14 * 1024 * 1024
/** Larger review documents are fetched on their own, so that every snapshot stays small. */
const LARGEST_SENT_REVIEW = 1000

/** The browser tabs of this machine, which all clients show and change. */
export class BrowserSessions {
  private readonly file: StateFile<BrowserSessionRecord[]>

  constructor(path: string, reviewsFolder: string) {
    const reviews = new ReviewFiles(reviewsFolder)
    this.file = new StateFile(
      path,
      [],
      stored => {
        const sessions = (stored as unknown[]).map(session =>
          reviews.withReview(checkedBrowserSession(session)),
        )
        // Earlier versions have kept more than a snapshot can hold.
        return withoutOldestClosed(sessions) ?? sessions
      },
      sessions => reviews.listText(sessions),
    )
  }

  texts(): string[] {
    return this.file.value.map(({ reviewStateJson, ...session }) =>
      JSON.stringify({
        ...session,
        reviewStateJson: reviewStateJson.length > LARGEST_SENT_REVIEW ? '' : reviewStateJson,
      }),
    )
  }

  /** Revision 0 means that there is none yet. An empty review text stands for the one that is stored. */
  save(recordJson: string, expectedRevision: string): void {
    const record = readRecord(recordJson)
    const stored = this.file.value.find(({ id }) => id === record.id)
    const revision = stored?.revision ?? 0
    if (expectedRevision !== String(revision)) throw staleRevision()
    const reviewStateJson = record.reviewStateJson || stored?.reviewStateJson || '{}'
    const isNewReview = reviewStateJson !== stored?.reviewStateJson
    const saved = {
      ...record,
      revision: revision + 1,
      reviewStateJson,
      reviewRevision: (stored?.reviewRevision ?? 0) + (isNewReview ? 1 : 0),
      takenOverFrom: stored?.takenOverFrom,
    }
    requireStorable('this browser tab', saved, LARGEST_SESSION_BYTES)
    const sessions = stored
      ? this.file.value.map(session => (session === stored ? saved : session))
      : [...this.file.value, saved]
    this.keep(sessions)
  }

  /**
   * The tab that an agent works with, led to the address: the one it has open, else a new one. What its user has taken
   * over or commented on is led nowhere. Answers the tab's id.
   */
  openForAgent(
    { workspaceId, paneId, agentId }: { workspaceId: string | null; paneId: string; agentId: string },
    url: string,
    openNew: boolean,
  ): string {
    const isFree = ({ closed, takenOverFrom, reviewStateJson }: BrowserSessionRecord) =>
      !closed && takenOverFrom !== paneId && !hasComments(readBrowserReview(reviewStateJson))
    const theirs = this.file.value.filter(
      ({ reviewAgentPaneId, reviewAgentId }) => reviewAgentPaneId === paneId && reviewAgentId === agentId,
    )
    // The very page comes back even when it is closed, with the comments on it.
    const known = theirs.findLast(session => session.url === url) ?? theirs.findLast(isFree)
    const reused = openNew ? undefined : known
    const title = reused?.url === url ? reused.title : (parseWebAddress(url)?.host ?? url)
    const record: BrowserSessionRecord = {
      id: randomUUID(),
      revision: 0,
      reviewStateJson: '{}',
      reviewRevision: 0,
      placementJson: 'null',
      browserProfileId: null,
      ...reused,
      workspaceId,
      url,
      title,
      closed: false,
      reviewAgentPaneId: paneId,
      reviewAgentId: agentId,
    }
    this.save(JSON.stringify(record), String(record.revision))
    return record.id
  }

  /** The tab's user has taken its page over from the agent that it names. */
  takeOver(id: string): void {
    this.setTakenOver(id, ({ reviewAgentPaneId }) => reviewAgentPaneId ?? undefined)
  }

  handBack(id: string): void {
    this.setTakenOver(id, () => undefined)
  }

  /** For a workspace that has gone: nobody could see its tabs, or close them. Those with comments become temporary. */
  workspaceClosed(workspaceId: string): void {
    const sessions = this.file.value.map(session => {
      if (session.closed || session.workspaceId !== workspaceId) return session
      const left = hasComments(readBrowserReview(session.reviewStateJson))
        ? { workspaceId: null }
        : { closed: true }
      return { ...session, revision: session.revision + 1, ...left }
    })
    this.keep(sessions)
  }

  /** Only the agent led to the tabs that were closed for it. Those with comments open again. */
  agentEnded(agentId: string): void {
    const left = this.file.value.filter(
      ({ closed, reviewAgentId, reviewStateJson }) =>
        closed && reviewAgentId === agentId && hasComments(readBrowserReview(reviewStateJson)),
    )
    if (left.length === 0) return
    const reopened = (session: BrowserSessionRecord) =>
      left.includes(session) ? { ...session, revision: session.revision + 1, closed: false } : session
    this.keep(this.file.value.map(reopened))
  }

  review(id: string, reviewRevision: string): string {
    const session = this.file.value.find(session => session.id === id)
    if (!session) throw entityNotFound()
    if (String(session.reviewRevision) !== reviewRevision) throw staleRevision()
    return session.reviewStateJson
  }

  finish(): Promise<void> {
    return this.file.finish()
  }

  /** The revision stays: it tells clients what has come between their own saves. */
  private setTakenOver(id: string, from: (session: BrowserSessionRecord) => string | undefined): void {
    const stored = this.file.value.find(session => session.id === id)
    if (!stored || stored.takenOverFrom === from(stored)) return
    const changed = { ...stored, takenOverFrom: from(stored) }
    this.file.set(this.file.value.map(session => (session === stored ? changed : session)))
  }

  private keep(sessions: BrowserSessionRecord[]): void {
    const kept = withoutOldestClosed(sessions)
    if (!kept) throw invalidArgument('Too large to be stored: all browser tabs.')
    this.file.set(kept)
  }
}

function readRecord(recordJson: string): BrowserSessionRecord {
  const record = parseJson(recordJson)
  if (!isPlainRecord(record)) throw invalidArgument('The record of a browser tab is not valid.')
  try {
    // Both revisions are this service's own.
    const session = checkedBrowserSession({ ...record, revision: 1, reviewRevision: 1 })
    const { id, workspaceId, revision, url, title, closed, reviewAgentPaneId, reviewAgentId } = session
    const { reviewStateJson, reviewRevision, placementJson, browserProfileId, previewedPath } = session
    return {
      id,
      workspaceId,
      revision,
      url,
      title,
      closed,
      reviewAgentPaneId,
      reviewAgentId,
      reviewStateJson,
      reviewRevision,
      placementJson,
      browserProfileId,
      previewedPath,
    }
  } catch {
    throw invalidArgument('The record of a browser tab is not valid.')
  }
}
