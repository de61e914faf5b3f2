import { mkdir, open, rename, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import {
  type DocumentRecoveryEntry,
  MAX_RECOVERY_BYTES,
  type UnsavedPlace,
} from '../../domain/documents/document-recovery'
import { InTurn } from '../../domain/in-turn'
import { isPlainRecord } from '../../domain/plain-record'
import { isScopeOfMachine } from '../../domain/workspaces/view-scope'
import { readIntactFile } from '../../infrastructure/store-file'

/** The window that holds an entry's text. */
interface Writer {
  readonly state: { open: boolean }
}

interface StoredEntry {
  scope: string
  path: string
  /** The window that works on it. None for an entry of an earlier run. */
  writer?: Writer
  /** Texts can be large, and the core carries the terminals' keys: each is encoded once, not at every write. */
  json: Buffer
}

/**
 * The journal of unsaved text of all windows. A change has ended when it is on the disk. Of several texts for one file
 * that no open window works on the newest comes back first, and the others wait behind it.
 */
export class DocumentRecoveryStore {
  /** The newest first. */
  #entries: StoredEntry[]
  #written: StoredEntry[]
  readonly #writing = new InTurn()

  constructor(private readonly file: string) {
    this.#entries = this.#written = readEntries(file).map(entry => stored(entry))
  }

  places(asker: Writer): UnsavedPlace[] {
    return this.#entries.map(entry => ({
      scope: entry.scope,
      path: entry.path,
      isElsewhere: isOfAnother(entry, asker),
    }))
  }

  /**
   * Gives a window the texts of a scope that no other open window works on. Those of closed scopes move there, but not
   * beside another text of the same file.
   */
  async take(
    scope: string,
    closedScopes: readonly string[],
    taker: Writer,
  ): Promise<DocumentRecoveryEntry[]> {
    for (const left of newestOfEachFile(this.#entries)) {
      const isTaken = this.#entries.some(entry => entry.scope === scope && entry.path === left.path)
      if (isTaken || !closedScopes.includes(left.scope) || isOfAnother(left, taker)) continue
      const moved = stored({ ...textOf(left), scope }, taker)
      this.#entries = this.#entries.map(entry => (entry === left ? moved : entry))
    }
    const free = this.#entries.filter(entry => entry.scope === scope && !isOfAnother(entry, taker))
    const ownPaths = free.filter(({ writer }) => writer === taker).map(({ path }) => path)
    // Beside the window's own text of a file, another one would be lost with the next write.
    const taken = newestOfEachFile(
      free.filter(({ writer, path }) => writer === taker || !ownPaths.includes(path)),
    )
    for (const entry of taken) entry.writer = taker
    // A full disk must not keep the text from the user.
    await this.#save().catch(error => console.error('Moving unsaved text failed', error))
    return taken.map(textOf)
  }

  /** For a text that its window has taken and cannot show. It waits behind the others of its file. */
  async leave(entry: DocumentRecoveryEntry): Promise<void> {
    const left = stored(entry)
    this.#entries = [...this.#entries.filter(({ json }) => !json.equals(left.json)), left]
    await this.#save().catch(error => console.error('Leaving unsaved text failed', error))
  }

  writtenBy(writer: Writer): StoredEntry[] {
    return this.#entries.filter(entry => entry.writer === writer)
  }

  async save(entry: DocumentRecoveryEntry, writer: Writer): Promise<void> {
    this.#entries = [stored(entry, writer), ...this.#without(entry.scope, entry.path, writer)]
    await this.#save()
  }

  delete(scope: string, path: string, writer: Writer): Promise<void> {
    return this.#keepOnly(this.#without(scope, path, writer))
  }

  /** Spares what another open window works on. */
  discardScope(scope: string, window: Writer): Promise<void> {
    return this.#keepOnly(this.#entries.filter(entry => entry.scope !== scope || isOfAnother(entry, window)))
  }

  /** Newer texts of the same files stay. */
  discard(entries: readonly StoredEntry[]): Promise<void> {
    return this.#keepOnly(this.#entries.filter(entry => !entries.includes(entry)))
  }

  discardMachine(machineId: string): Promise<void> {
    return this.#keepOnly(this.#entries.filter(({ scope }) => !isScopeOfMachine(scope, machineId)))
  }

  async #keepOnly(others: StoredEntry[]): Promise<void> {
    if (others.length < this.#entries.length) this.#entries = others
    await this.#save()
  }

  /** What anybody else has written is still unsaved. */
  #without(scope: string, path: string, writer: Writer): StoredEntry[] {
    return this.#entries.filter(
      entry => entry.scope !== scope || entry.path !== path || entry.writer !== writer,
    )
  }

  async #save(): Promise<void> {
    await this.#writing.run(() => this.#write())
  }

  async #write(): Promise<void> {
    const entries = this.#entries
    if (entries === this.#written) return
    const pieces = entries.flatMap(({ json }, index) => (index === 0 ? [json] : [',', json]))
    const unfinished = `${this.file}.tmp`
    await mkdir(dirname(this.file), { recursive: true, mode: 0o700 })
    const handle = await open(unfinished, 'w', 0o600)
    try {
      await writeFile(handle, ['[', ...pieces, ']\n'])
      await handle.datasync()
    } finally {
      await handle.close()
    }
    await rename(unfinished, this.file)
    this.#written = entries
  }
}

function isOfAnother({ writer }: StoredEntry, window: Writer): boolean {
  return writer !== window && writer?.state.open === true
}

function newestOfEachFile(entries: StoredEntry[]): StoredEntry[] {
  return entries.filter(
    entry => entry === entries.find(({ scope, path }) => scope === entry.scope && path === entry.path),
  )
}

function stored(entry: DocumentRecoveryEntry, writer?: Writer): StoredEntry {
  if (!isEntry(entry)) throw new Error('Document recovery entry is invalid or too large.')
  return { scope: entry.scope, path: entry.path, writer, json: Buffer.from(JSON.stringify(entry)) }
}

function textOf({ json }: StoredEntry): DocumentRecoveryEntry {
  return JSON.parse(json.toString())
}

/** A damaged file is an empty journal. */
function readEntries(file: string): DocumentRecoveryEntry[] {
  const value = readIntactFile(file)
  return Array.isArray(value) ? value.filter(isEntry) : []
}

function isEntry(value: unknown): value is DocumentRecoveryEntry {
  if (!isPlainRecord(value)) return false
  const { scope, path, text, baseRevision, recordedAt } = value
  return (
    typeof scope === 'string' &&
    scope !== '' &&
    scope.length <= 512 &&
    typeof path === 'string' &&
    path.startsWith('/') &&
    typeof text === 'string' &&
    Buffer.byteLength(text) <= MAX_RECOVERY_BYTES &&
    typeof baseRevision === 'string' &&
    baseRevision !== '' &&
    Number.isFinite(recordedAt)
  )
}
