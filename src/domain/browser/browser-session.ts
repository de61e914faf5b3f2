import { isPlainRecord } from '../plain-record'

/** A browser tab, which the machine's service shares with all its clients. */
export interface BrowserSessionRecord {
  id: string
  /** Null for a tab of no workspace. */
  workspaceId: string | null
  /** Raised by the service with every save; 0 until the first one. */
  revision: number
  /** What every client loads. A remote machine's own address stays as the machine knows it. */
  url: string
  title: string
  /** Closed tabs stay, so that they can be opened again. */
  closed: boolean
  reviewAgentPaneId: string | null
  reviewAgentId: string | null
  /** Empty in a snapshot when it has to be fetched, and in a save when it is unchanged. */
  reviewStateJson: string
  reviewRevision: number
  placementJson: string
  browserProfileId: string | null
  /** The HTML file whose preview `url` is. That address ends with its window, and the next one asks for another. */
  previewedPath?: string
  /** The terminal pane whose agent waits until the user hands the page back. Only the service changes it. */
  takenOverFrom?: string
}

/** Of a tab that no service has stored yet. */
export function newBrowserSession(
  fields: Pick<BrowserSessionRecord, 'id' | 'url' | 'title'> & Partial<BrowserSessionRecord>,
): BrowserSessionRecord {
  return {
    workspaceId: null,
    revision: 0,
    closed: false,
    reviewAgentPaneId: null,
    reviewAgentId: null,
    reviewStateJson: '{}',
    reviewRevision: 0,
    placementJson: 'null',
    browserProfileId: null,
    ...fields,
  }
}

const MERGED_FIELDS = [
  'workspaceId',
  'url',
  'title',
  'reviewStateJson',
  'placementJson',
  'closed',
  'reviewAgentPaneId',
  'reviewAgentId',
  'browserProfileId',
] as const

/** Pages show a translated sentence in its place. */
export class BrowserEditConflictError extends Error {
  constructor() {
    super('This browser review changed on another computer.')
  }
}

export function readBrowserSessions(texts: readonly string[] = []): BrowserSessionRecord[] {
  return texts.map(text => checkedBrowserSession(JSON.parse(text)))
}

/** The record, when it is one. */
export function checkedBrowserSession(record: unknown): BrowserSessionRecord {
  if (!isSession(record)) throw new Error('Invalid browser session received from the service.')
  return { ...record, browserProfileId: record.browserProfileId ?? null }
}

function isSession(value: unknown): value is BrowserSessionRecord {
  if (!isPlainRecord(value)) return false
  const { id, revision, reviewRevision, url, title, reviewStateJson, placementJson, closed } = value
  return (
    [id, url, title, reviewStateJson, placementJson].every(text => typeof text === 'string') &&
    [revision, reviewRevision].every(number => Number.isSafeInteger(number) && Number(number) >= 1) &&
    typeof closed === 'boolean' &&
    [value.previewedPath, value.takenOverFrom].every(text => ['string', 'undefined'].includes(typeof text)) &&
    [value.workspaceId, value.reviewAgentPaneId, value.reviewAgentId, value.browserProfileId ?? null].every(
      text => text === null || typeof text === 'string',
    )
  )
}

/** Lays an edit that began at `base` over what the service has by now. Both may have changed, but not the same field. */
export function mergeBrowserEdit(
  base: BrowserSessionRecord,
  edited: BrowserSessionRecord,
  latest: BrowserSessionRecord,
): BrowserSessionRecord {
  const merged: Record<string, unknown> = { ...latest }
  for (const field of MERGED_FIELDS) {
    if (edited[field] === base[field]) continue
    if (latest[field] !== base[field] && latest[field] !== edited[field]) throw new BrowserEditConflictError()
    merged[field] = edited[field]
  }
  return merged as unknown as BrowserSessionRecord
}

/** What an edit goes on from when earlier ones were sent: what has arrived of these is no change of somebody else. */
export function withArrivedFields(
  base: BrowserSessionRecord,
  sent: readonly BrowserSessionRecord[],
  latest: BrowserSessionRecord,
): BrowserSessionRecord {
  const arrived = MERGED_FIELDS.filter(field =>
    sent.some(record => record[field] !== base[field] && record[field] === latest[field]),
  )
  return { ...base, ...Object.fromEntries(arrived.map(field => [field, latest[field]])) }
}
