/*
 * Stores what a client hands over in two folders, one for drops and one for pasted pictures, under
 * random names that do not collide. Callers get back a path to pass on. Old entries of both
 * folders are removed at the start and then every hour, judged by their time of modification.
 */
import { randomUUID } from 'node:crypto'
import { mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileFailure, invalidArgument } from '../requests/failure'

/**
 * As the sweep is hourly, an entry can stay for about an hour longer than this.
 */
const KEPT_MS = 24 * 3_600_000
const LARGEST_IMAGE_BYTES = 3 * 1024 * 1024

/** Files that a client drops or pastes onto a terminal, for the program there to pick up. */
export class ReceivedFiles {
  constructor(
    private readonly droppedFolder: string,
    private readonly pastedFolder: string,
  ) {
    // Without `unref` the timer alone would keep the process running.
    setInterval(() => void this.removeOld(), 3_600_000).unref()
    void this.removeOld()
  }

  async createDroppedFolder(): Promise<string> {
    const path = join(this.droppedFolder, randomUUID())
    await mkdir(path, { recursive: true, mode: 0o700 })
    return path
  }

  async storePastedImage(extension: string, content: Uint8Array): Promise<string> {
    if (extension !== 'png') throw invalidArgument(`Only PNG images can be pasted, not ${extension}.`)
    if (content.length > LARGEST_IMAGE_BYTES) throw invalidArgument('The image has more than 3 MiB.')
    return this.storePicture(content)
  }

  /** Answers the path of a PNG file that only the user can read, and that goes after a day. */
  async storePicture(content: Uint8Array): Promise<string> {
    const path = join(this.pastedFolder, `${randomUUID()}.png`)
    try {
      await mkdir(this.pastedFolder, { recursive: true, mode: 0o700 })
      await writeFile(path, content, { mode: 0o600 })
      return path
    } catch (error) {
      // A failed write, as on a full disk, may leave part of a picture. `force` covers the case
      // that nothing was created.
      await rm(path, { force: true })
      throw fileFailure(error, path)
    }
  }

  private async removeOld(): Promise<void> {
    for (const folder of [this.droppedFolder, this.pastedFolder]) {
      // A folder that does not exist yet has nothing to remove.
      const names = await readdir(folder).catch(() => [])
      for (const name of names) await removeWhenOld(join(folder, name))
    }
  }
}

async function removeWhenOld(path: string): Promise<void> {
  const found = await stat(path).catch(() => undefined)
  // A dropped folder goes as a whole by its own time, which changes when entries directly in it
  // come or go, not when a file's content does.
  if (!found || found.mtimeMs > Date.now() - KEPT_MS) return
  await rm(path, { recursive: true, force: true }).catch(error =>
    console.error(`Cannot remove ${path}:`, error),
  )
}
