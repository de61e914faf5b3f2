/*
 * Lists, reads and changes the workflow files of one folder. Reads go through `find`, which parses
 * a file again only when the file or the shell has changed. Two revisions are in play:
 * `fileRevision` comes from the file's metadata and tells whether the kept result still holds,
 * while `revision` comes from the text and is what callers give back to prove which version they
 * saw. Changes go to the disk alone, and the next `find` picks them up from there.
 */
import { createHash } from 'node:crypto'
import { closeSync, fstatSync, openSync, readSync, statSync } from 'node:fs'
import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import { issueAt } from '../../domain/workflows/definition-faults'
import { type ReadDefinition, readDefinition } from '../../domain/workflows/read-definition'
import { isWorkflowName } from '../../domain/workflows/workflow-name'
import { publish } from '../files/changes/publish'
import type { Saves } from '../files/documents/saves'
import type { Drafts } from '../files/drafts'
import { READ_WITHOUT_WAITING } from '../files/regular-file'
import { revisionOf } from '../files/revision'
import { undefinedWhenMissing } from '../files/when-missing'
import { Failure, invalidArgument } from '../requests/failure'
import { inShortTurns } from './in-short-turns'

const ENDING = '.yaml'
/** Longer ones are refused, and nobody wants to wait for the rest. */
const MOST_READ_BYTES = 1024 * 1024

export interface DefinitionFile extends ReadDefinition {
  name: string
  path: string
  source: string
  /** Follows from the text. */
  revision: string
}

/**
 * What a reading depended on, next to its result.
 */
interface ReadFile {
  fileRevision: string
  shell: string
  file: DefinitionFile
}

/** The definitions of this machine's workflows: files that the user may also write by hand. */
export class Definitions {
  private readonly known = new Map<string, ReadFile>()

  constructor(
    readonly folder: string,
    private readonly shell: () => string,
    private readonly saves: Saves,
    private readonly drafts: Drafts,
  ) {}

  async all(): Promise<DefinitionFile[]> {
    const entries = (await readdir(this.folder).catch(undefinedWhenMissing)) ?? []
    const names = entries
      .filter(entry => entry.endsWith(ENDING))
      .map(entry => entry.slice(0, -ENDING.length))
      .filter(isWorkflowName)
      .sort((a, b) => a.localeCompare(b, 'en', { numeric: true }))
    // Names that have left the folder are forgotten, or the map would keep them for good.
    for (const name of this.known.keys()) if (!names.includes(name)) this.known.delete(name)
    const files: DefinitionFile[] = []
    await inShortTurns(names, name => {
      // A file can vanish between the listing and this look at it, and is then left out.
      const file = this.find(name)
      if (file) files.push(file)
    })
    return files
  }

  get(name: string): DefinitionFile {
    const file = this.find(name)
    if (!file) throw invalidArgument(`This machine has no workflow "${name}".`)
    return file
  }

  /** Undefined when there is none. */
  find(name: string): DefinitionFile | undefined {
    const path = this.pathOf(name)
    // Taken before the text is read. If the file changes in between, the newer text is kept under
    // the older revision, and the next call sees the difference and reads again.
    const fileRevision = revisionAt(path)
    if (fileRevision === undefined) return undefined
    const known = this.known.get(name)
    // The shell goes into the reading as well, so another shell makes the kept result stale even
    // for an untouched file.
    if (known?.fileRevision === fileRevision && known.shell === this.shell()) return known.file
    const content = this.readFile(path)
    const file = { name, path, revision: definitionRevision(content.source), ...content }
    this.known.set(name, { fileRevision, shell: this.shell(), file })
    return file
  }

  read(source: string): ReadDefinition {
    return readDefinition(source, this.shell())
  }

  /** One that cannot be opened must not keep the others from being listed and run. */
  private readFile(path: string): ReadDefinition & { source: string } {
    try {
      const source = readStart(path)
      return { source, ...this.read(source) }
    } catch (error) {
      const issues = [issueAt('', 'unreadable', { reason: errorMessage(error) })]
      return { source: '', definition: undefined, times: undefined, issues, graph: [], data: null }
    }
  }

  async create(name: string, source: string): Promise<void> {
    const path = this.pathOf(name)
    await mkdir(this.folder, { recursive: true, mode: 0o700 })
    const draft = await this.drafts.openBeside(path, 0o600)
    try {
      // The text is written and synced before it gets its real name, so nobody reads half a
      // definition. A name that is taken shows as EEXIST.
      await draft.handle.writeFile(source)
      await draft.handle.sync()
      await publish(draft.path, path)
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
      throw new Failure('EEXIST', `There is a workflow "${name}" already.`)
    } finally {
      await draft.discard()
    }
  }

  requireRevision(name: string, revision: string): DefinitionFile {
    const file = this.get(name)
    if (file.revision !== revision) throw changedElsewhere()
    return file
  }

  async replace(name: string, baseRevision: string, source: string): Promise<void> {
    const file = this.requireRevision(name, baseRevision)
    // `requireRevision` has just gone through `find`, which leaves an entry for each file that it
    // returns.
    const { fileRevision } = this.known.get(name)!
    // The check above compares the text that was last read. This one goes by the file's own
    // revision, to notice a change made since then.
    const { conflict } = await this.saves.save(file.path, fileRevision, Buffer.from(source), '')
    if (conflict) throw changedElsewhere()
  }

  async remove(name: string): Promise<void> {
    await rm(this.get(name).path)
  }

  private pathOf(name: string): string {
    // Every path is built here, so a name with a slash or dots is refused before it can lead out
    // of the folder.
    if (!isWorkflowName(name))
      throw invalidArgument(
        'A workflow name has letters, digits, - and _, and starts with a letter or digit.',
      )
    return join(this.folder, name + ENDING)
  }
}

/** Long enough that nobody finds another text for it. */
export function definitionRevision(source: string): string {
  // Sixteen characters of base64url carry 96 bits of the hash.
  return createHash('sha256').update(source).digest('base64url').slice(0, 16)
}

function changedElsewhere(): Failure {
  return new Failure(
    'STALE_REVISION',
    'This workflow was changed elsewhere meanwhile. Look at the change, then try again.',
  )
}

/** Undefined for what is no file, such as a link that leads to itself. */
function revisionAt(path: string): string | undefined {
  try {
    // `statSync` follows links, so a link to a regular file counts, while a folder that is named
    // like a definition does not.
    const found = statSync(path, { bigint: true })
    return found.isFile() ? revisionOf(found) : undefined
  } catch {
    return undefined
  }
}

function readStart(path: string): string {
  const descriptor = openSync(path, READ_WITHOUT_WAITING)
  try {
    // The file may shrink after its size was taken, so only the bytes that `readSync` reports are
    // decoded.
    const bytes = Buffer.alloc(Math.min(fstatSync(descriptor).size, MOST_READ_BYTES))
    return bytes.toString('utf8', 0, readSync(descriptor, bytes))
  } finally {
    closeSync(descriptor)
  }
}
