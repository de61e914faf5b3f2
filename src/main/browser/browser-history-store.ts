import type { BrowserHistoryEntry } from '../../domain/browser/browser-view'
import { isPlainRecord } from '../../domain/plain-record'
import { withoutLogin } from '../../domain/web-address'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'

const MAX_HISTORY_ENTRIES = 1000
/** A page can give itself addresses of megabytes, and each visit writes all of them. */
const MAX_ADDRESS_LENGTH = 16_384
/** A reload this soon is the same visit. */
const SAME_VISIT_MS = 1000

/** What this computer's user has visited, in whichever profile and on whichever machine. Newest first. */
export class BrowserHistoryStore {
  private entries: BrowserHistoryEntry[]

  constructor(private readonly path: string) {
    this.entries = readEntries(path)
  }

  list(): BrowserHistoryEntry[] {
    return [...this.entries]
  }

  record(url: string, title: string, visitedAt = Date.now(), isUnasked = false): void {
    if (!isWebUrl(url) || url.length > MAX_ADDRESS_LENGTH) return
    const [newest, ...older] = this.entries
    const isSameVisit =
      newest?.url === url &&
      visitedAt - newest.visitedAt < SAME_VISIT_MS &&
      (newest.isUnasked ?? false) === isUnasked
    if (isSameVisit) this.replace([{ ...newest, title: title || newest.title, visitedAt }, ...older])
    else {
      const visit = { url, title, visitedAt, ...(isUnasked && { isUnasked }) }
      this.replace(withinLimit([visit, ...this.entries]))
    }
  }

  clear(): void {
    this.replace([])
  }

  private replace(entries: BrowserHistoryEntry[]): void {
    this.entries = entries
    writeStoreFile(this.path, entries)
  }
}

/** What nobody has asked for goes first. */
function withinLimit(entries: BrowserHistoryEntry[]): BrowserHistoryEntry[] {
  if (entries.length <= MAX_HISTORY_ENTRIES) return entries
  return entries.toSpliced(
    entries.findLastIndex(({ isUnasked }) => isUnasked),
    1,
  )
}

/** A damaged file is replaced by the next visit. */
function readEntries(path: string): BrowserHistoryEntry[] {
  const stored = readIntactFile(path)
  if (!Array.isArray(stored)) return []
  const entries = stored.filter(isEntry).slice(0, MAX_HISTORY_ENTRIES)
  return entries.map(entry => ({ ...entry, url: withoutLogin(entry.url) }))
}

function isEntry(value: unknown): value is BrowserHistoryEntry {
  if (!isPlainRecord(value)) return false
  const { url, title, visitedAt } = value
  return typeof url === 'string' && isWebUrl(url) && typeof title === 'string' && Number.isFinite(visitedAt)
}

function isWebUrl(url: string): boolean {
  return /^https?:\/\//i.test(url)
}
