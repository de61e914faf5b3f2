/*
 * Reads the transcripts of each kind of agent into notes, and keeps these between runs in an index
 * of JSON lines, one for each file. `readIndex` belongs before the first `catchUp`, as it
 * overwrites the progress of the files that it names. `writeIndex` then stores the progress of all
 * known files.
 */
import { closeSync, openSync, readFileSync, renameSync, writeSync } from 'node:fs'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { PRICES_AS_OF } from '../../domain/usage/model-prices'
import {
  type GrowingFile,
  GrowingFiles,
  type Progress,
  unlessUnreadable,
} from '../agent-history/growing-files'
import { JsonLines } from '../agent-history/json-lines'
import { USAGE_READERS } from './transcript-readers'
import { blankNotes, type UsageNotes } from './usage-notes'

/** Another index is not read: its notes have another form, or other prices. */
const INDEX_VERSION = `1 ${PRICES_AS_OF}`

interface IndexLine {
  index: string
  kind: string
  file: Progress<UsageNotes>
}

/** What all transcripts tell of usage. An index on the disk spares the next process what was read already. */
export class TranscriptUsage {
  private readonly files = new Map(
    Object.entries(USAGE_READERS).map(([kind, { note }]) => [kind, new GrowingFiles(blankNotes, note)]),
  )
  private isIndexOld = false

  constructor(
    private readonly home: string,
    private readonly indexPath: string,
  ) {}

  /** Other calls get their turn between the files. */
  async catchUp(): Promise<void> {
    // Set even if the pass finds nothing new, so the next `writeIndex` writes the whole index
    // again.
    this.isIndexOld = true
    for (const [kind, { transcripts, folders }] of Object.entries(USAGE_READERS)) {
      const folderOf = folders?.(this.home)
      for (const { path, notes } of this.files.get(kind)!.readEach(transcripts(this.home))) {
        if (folderOf) notes.folder = folderOf(path)
        await nextTurn()
      }
    }
  }

  filesOf(kind: string): GrowingFile<UsageNotes>[] {
    return [...(this.files.get(kind)?.known.values() ?? [])]
  }

  readIndex(): void {
    const index = unlessUnreadable(() => readFileSync(this.indexPath))
    for (const line of new JsonLines(index ?? Buffer.alloc(0)).all('{')) {
      const { index, kind, file } = line as unknown as IndexLine
      // Lines of another version or an unknown kind are passed over one by one, without giving up
      // the rest.
      if (index === INDEX_VERSION) this.files.get(kind)?.known.set(file.path, file)
    }
  }

  writeIndex(): void {
    if (!this.isIndexOld) return
    // Written beside the index and renamed at the end, so the former index stays whole if writing
    // throws. `isIndexOld` then stays true as well, and the next call begins the unfinished file
    // afresh.
    const unfinished = `${this.indexPath}.unfinished`
    const descriptor = openSync(unfinished, 'w', 0o600)
    try {
      for (const [kind, { known }] of this.files) {
        for (const file of known.values()) {
          const line: IndexLine = { index: INDEX_VERSION, kind, file }
          writeSync(descriptor, `${JSON.stringify(line)}\n`)
        }
      }
    } finally {
      closeSync(descriptor)
    }
    renameSync(unfinished, this.indexPath)
    this.isIndexOld = false
  }
}
