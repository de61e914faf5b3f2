/*
 * Serves a file in pieces from one handle that stays open until `close`. The size is noted once at
 * the opening and handed to each read, so it stays the one announced to the client even if the
 * file changes.
 */
import { atPath } from '../clean-path'
import { type Chunk, type OpenFile, openRegularFile, readChunk } from '../regular-file'
import type { Transfer } from './transfers'

/** Reads the file that was opened at the start, whatever takes its name meanwhile. */
export class Download implements Transfer {
  readonly size: number

  constructor(
    private readonly path: string,
    private readonly file: OpenFile,
  ) {
    this.size = Number(file.found.size)
  }

  static async begin(path: string): Promise<Download> {
    return new Download(path, await openRegularFile(path))
  }

  read(offset: string, maxBytes: number): Promise<Chunk> {
    return atPath(this.path, () => readChunk(this.file.handle, this.size, offset, maxBytes))
  }

  close(): Promise<void> {
    return this.file.handle.close()
  }
}
