import { type BrowserSessionRecord, mergeBrowserEdit, withArrivedFields } from './browser-session'
import { LONGEST_REVIEWS, reviewLength } from './closed-sessions'

/** They can be long, and a service may refuse them all. */
const MOST_SENT = 5
/** A machine that means harm names others each time, and a window with all of them stands still. */
const MOST_MISSING = 200

interface Edit {
  /** What the user's change began with. */
  base: BrowserSessionRecord
  edited: BrowserSessionRecord
}

/** A record that is to be saved, with what it replaces. */
export interface SessionSave {
  id: string
  record: BrowserSessionRecord
  latest: BrowserSessionRecord
  edit: Edit
}

/** One service's browser tabs: what it has sent, with the user's changes over it until they are saved. */
export class SessionEdits {
  readonly #sources = new Map<string, BrowserSessionRecord>()
  readonly #edits = new Map<string, Edit>()
  /** The edited records that are sent and not answered. A line may lose an answer, and not the record. */
  readonly #sent = new Map<string, BrowserSessionRecord[]>()
  /** The source's revision at which each record could not be saved. */
  readonly #blocked = new Map<string, number>()
  /** The tabs of which the service has not told again since its connection was lost. */
  readonly #doubted = new Set<string>()
  /** Edits that the service had taken and has lost. They begin at what it has instead, once that is known. */
  readonly #lost = new Set<string>()

  constructor(readonly machineId: string) {}

  /** An earlier revision is a late answer, unless the service has begun anew with what it had written by then. */
  receive(received: BrowserSessionRecord): void {
    const { id, revision } = received
    const record = this.#withKnownReview(received)
    if (this.#doubted.delete(id) && revision < this.revisionOf(id)) this.#returnTo(record)
    if (this.revisionOf(id) <= revision) this.#sources.set(id, record)
    const edit = this.#edits.get(id)
    if (edit && record.reviewStateJson !== '' && this.#lost.delete(id)) {
      this.#edits.set(id, { base: record, edited: edit.edited })
    }
    if (revision > (this.#blocked.get(id) ?? Number.POSITIVE_INFINITY)) this.#blocked.delete(id)
  }

  /** A long review, which comes on its own. */
  receiveReview({ id, reviewRevision }: BrowserSessionRecord, reviewStateJson: string): void {
    const source = this.#sources.get(id)
    if (source?.reviewRevision === reviewRevision) this.receive({ ...source, reviewStateJson })
  }

  /** All that the service has. An open tab that is missing since its connection was lost is saved once more. */
  receiveAll(records: readonly BrowserSessionRecord[]): void {
    for (const record of records) this.receive(record)
    const ids = new Set(records.map(({ id }) => id))
    const missing = [...this.#sources.keys()].filter(id => !ids.has(id))
    const isEndless = missing.length + this.#edits.size > MOST_MISSING
    for (const id of missing) {
      const known = this.find(id)!
      if (known.closed || isEndless) this.#sources.delete(id)
      else if (this.#doubted.has(id)) this.#returnTo({ ...known, revision: 0, reviewStateJson: '{}' })
    }
    this.#doubted.clear()
  }

  /** A service that ends by force, or on a full disk, may have lost what it had taken last. */
  connectionLost(): void {
    for (const id of this.#sources.keys()) this.#doubted.add(id)
  }

  /** Closed ones, too. */
  records(): BrowserSessionRecord[] {
    const ids = new Set([...this.#sources.keys(), ...this.#edits.keys()])
    return [...ids].map(id => this.find(id)!)
  }

  /**
   * The tabs whose reviews the service has left out, though they are open or the user has changed them. None when those
   * that are here are already more than a service keeps.
   */
  withoutReview(): BrowserSessionRecord[] {
    const sources = [...this.#sources.values()]
    if (reviewLength(sources) > LONGEST_REVIEWS) return []
    return sources.filter(
      ({ id, closed, reviewStateJson }) => reviewStateJson === '' && (!closed || this.#edits.has(id)),
    )
  }

  find(id: string): BrowserSessionRecord | undefined {
    return this.#edits.get(id)?.edited ?? this.#sources.get(id)
  }

  edit(edited: BrowserSessionRecord): void {
    const { id } = edited
    const base = this.#edits.get(id)?.base ?? this.#sources.get(id) ?? { ...edited, revision: 0 }
    this.#edits.set(id, { base, edited })
    this.#blocked.delete(id)
  }

  revisionOf(id: string): number {
    return this.#sources.get(id)?.revision ?? 0
  }

  /** The first change that can be saved. Throws `BrowserEditConflictError` with its tab's id as cause. */
  nextSave(): SessionSave | undefined {
    for (const [id, { base, edited }] of this.#edits) {
      if (this.#blocked.has(id)) continue
      const latest = this.#sources.get(id) ?? base
      // Until the text has been fetched, nobody can tell whether the change fits it.
      if (latest.reviewStateJson === '' && edited.reviewStateJson !== base.reviewStateJson) continue
      const sent = this.#sent.get(id) ?? []
      const edit = { base: withArrivedFields(base, sent, latest), edited }
      this.#edits.set(id, edit)
      const record = mergeBrowserEdit(edit.base, edited, latest)
      this.#sent.set(id, [...sent, edited].slice(-MOST_SENT))
      return { id, latest, edit, record }
    }
    return undefined
  }

  /** The tabs whose comments the service does not have yet. */
  withUnsavedReview(): BrowserSessionRecord[] {
    return [...this.#edits.values()]
      .filter(({ base, edited }) => edited.reviewStateJson !== base.reviewStateJson)
      .map(({ edited }) => edited)
  }

  firstPending(): string | undefined {
    return [...this.#edits.keys()].find(id => !this.#blocked.has(id))
  }

  /** What the user has changed during the save goes on from the saved record. */
  saved({ id, edit, record }: SessionSave, answer: BrowserSessionRecord | undefined): void {
    this.#sent.delete(id)
    const newer = this.#edits.get(id)
    if (newer === edit || !newer || !answer) {
      this.#edits.delete(id)
      return
    }
    const base = { ...answer, reviewStateJson: answer.reviewStateJson || record.reviewStateJson }
    this.#edits.set(id, { base, edited: mergeBrowserEdit(edit.edited, newer.edited, base) })
  }

  /** It waits until the record changes again, here or elsewhere. */
  block(id: string): void {
    this.#blocked.set(id, this.revisionOf(id))
  }

  unblockAll(): void {
    this.#blocked.clear()
  }

  /** The service leaves a long one out, which is known until it changes. */
  #withKnownReview(record: BrowserSessionRecord): BrowserSessionRecord {
    const known = this.#sources.get(record.id)
    if (record.reviewStateJson !== '' || known?.reviewRevision !== record.reviewRevision) return record
    return { ...record, reviewStateJson: known.reviewStateJson }
  }

  #returnTo(base: BrowserSessionRecord): void {
    const { id } = base
    this.#edits.set(id, { base, edited: this.find(id)! })
    this.#lost.add(id)
    this.#blocked.delete(id)
    this.#sources.delete(id)
  }
}
