import { closeSync, openSync, readdirSync, readSync, type Stats, statSync } from 'node:fs'
import { JsonLines } from './json-lines'

const LINE_FEED = 10
const PIECE_BYTES = 1024 * 1024
/** A file that was written anew no longer has these bytes before the offset. */
const SEAM_BYTES = 32

export interface GrowingFile<Notes> {
  path: string
  createdAtMs: number
  modifiedAtMs: number
  notes: Notes
}

/** How far a file was read. Kept as JSON, it spares a later process what this one has read. */
export interface Progress<Notes> extends GrowingFile<Notes> {
  size: number
  /** Behind the last whole line. */
  offset: number
  seam: string
}

/** Files of JSON lines that are only added to. Each line is read once, and `note` keeps what matters of it. */
export class GrowingFiles<Notes> {
  readonly known = new Map<string, Progress<Notes>>()
  private piece = Buffer.alloc(0)

  constructor(
    private readonly blankNotes: () => Notes,
    private readonly note: (notes: Notes, lines: JsonLines) => void,
  ) {}

  read(paths: readonly string[]): GrowingFile<Notes>[] {
    return [...this.readEach(paths)]
  }

  /** Files that are not named any more are forgotten, and those that cannot be read are left out. */
  *readEach(paths: readonly string[]): Generator<GrowingFile<Notes>> {
    for (const path of paths) {
      const file = unlessUnreadable(() => this.catchUp(path, this.known.get(path)))
      this.known.delete(path)
      if (!file) continue
      this.known.set(path, file)
      yield file
    }
    this.piece = Buffer.alloc(0)
    const named = new Set(paths)
    for (const path of this.known.keys()) if (!named.has(path)) this.known.delete(path)
  }

  private catchUp(path: string, known: Progress<Notes> | undefined): Progress<Notes> | undefined {
    const found = statSync(path)
    // Opening a pipe would wait for ever.
    if (!found.isFile()) return undefined
    if (known?.size === found.size && known.modifiedAtMs === found.mtimeMs) return known
    const descriptor = openSync(path, 'r')
    try {
      const goesOn = known && seamBefore(descriptor, known.offset) === known.seam
      const { notes, offset } = goesOn ? known : { notes: this.blankNotes(), offset: 0 }
      const end = this.readLines(descriptor, offset, found, notes)
      const seam = seamBefore(descriptor, end)
      const { size, birthtimeMs: createdAtMs, mtimeMs: modifiedAtMs } = found
      return { path, notes, offset: end, seam, size, createdAtMs, modifiedAtMs }
    } finally {
      closeSync(descriptor)
    }
  }

  /** A last line without its end is still being written, and is read the next time. */
  private readLines(descriptor: number, start: number, { size }: Stats, notes: Notes): number {
    let offset = start
    let wanted = PIECE_BYTES
    while (offset < size) {
      if (this.piece.length < wanted) this.piece = Buffer.allocUnsafe(wanted)
      const count = readSync(descriptor, this.piece, 0, wanted, offset)
      const whole = this.piece.subarray(0, count).lastIndexOf(LINE_FEED) + 1
      if (whole > 0) this.note(notes, new JsonLines(this.piece.subarray(0, whole)))
      else wanted *= 4
      offset += whole
      if (offset - whole + count >= size || count === 0) break
    }
    return offset
  }
}

/** The paths below a folder whose names match the patterns, one pattern for each level. */
export function pathsBelow(folder: string, ...[pattern, ...deeper]: RegExp[]): string[] {
  if (!pattern) return [folder]
  const names = unlessUnreadable(() => readdirSync(folder)) ?? []
  return names.filter(name => pattern.test(name)).flatMap(name => pathsBelow(`${folder}/${name}`, ...deeper))
}

/** An agent's files come and go while they are read, and one that is broken must not hide the others. */
export function unlessUnreadable<Value>(read: () => Value): Value | undefined {
  try {
    return read()
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code) return undefined
    throw error
  }
}

function seamBefore(descriptor: number, offset: number): string {
  const seam = Buffer.alloc(Math.min(SEAM_BYTES, offset))
  return seam.toString('latin1', 0, readSync(descriptor, seam, 0, seam.length, offset - seam.length))
}
