import { type BrowserSessionRecord, mergeBrowserEdit } from './browser-session'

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
  /** The source's revision at which each record could not be saved. */
  readonly #blocked = new Map<string, number>()

  receive(record: BrowserSessionRecord): void {
    const { id, revision } = record
    if ((this.#sources.get(id)?.revision ?? 0) <= revision) this.#sources.set(id, record)
    if (revision > (this.#blocked.get(id) ?? Number.POSITIVE_INFINITY)) this.#blocked.delete(id)
  }

  /** Closed ones, too. */
  records(): BrowserSessionRecord[] {
    const ids = new Set([...this.#sources.keys(), ...this.#edits.keys()])
    return [...ids].map(id => this.find(id)!)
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
    for (const [id, edit] of this.#edits) {
      if (this.#blocked.has(id)) continue
      const latest = this.#sources.get(id) ?? edit.base
      // Until the text has been fetched, nobody can tell whether the change fits it.
      if (latest.reviewStateJson === '' && edit.edited.reviewStateJson !== edit.base.reviewStateJson) continue
      return { id, latest, edit, record: mergeBrowserEdit(edit.base, edit.edited, latest) }
    }
    return undefined
  }

  firstPending(): string | undefined {
    return [...this.#edits.keys()].find(id => !this.#blocked.has(id))
  }

  /** What the user has changed during the save goes on from the saved record. */
  saved({ id, edit, record }: SessionSave, answer: BrowserSessionRecord | undefined): void {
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
}
