import { randomBytes } from 'node:crypto'
import { mkdirSync, readdirSync } from 'node:fs'
import { type FileHandle, open, readlink, rm, symlink, unlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

/** A hidden place in which something is built before it gets its name. It never holds the only copy of anything. */
export interface Draft {
  path: string
  /** Removes what is still there. May be called again. */
  discard(): Promise<void>
}

export interface FileDraft extends Draft {
  handle: FileHandle
}

const presentNames = new Set<string>()

/** Such an entry is gone in a moment. Others may be called like one, and a stranger's folder must not hide them. */
export function isDraft(name: string): boolean {
  return presentNames.has(name)
}

/** Notes each draft by a link in a folder of its own, so that the next start finds those of a killed service. */
export class Drafts {
  constructor(private readonly notesFolder: string) {
    mkdirSync(notesFolder, { recursive: true, mode: 0o700 })
    for (const name of readdirSync(notesFolder)) {
      removeAbandoned(join(notesFolder, name)).catch(error => console.error('Cannot remove a draft:', error))
    }
  }

  /** On the disk of the path, and as short for the longest name. */
  async beside(path: string): Promise<Draft> {
    const name = `.quilfen-${randomBytes(6).toString('hex')}`
    const draft = join(dirname(path), name)
    presentNames.add(name)
    const note = join(this.notesFolder, name)
    // A full disk at home must not keep anybody from saving to another.
    await symlink(draft, note).catch(error => console.error(`Cannot note the draft ${draft}:`, error))
    return {
      path: draft,
      async discard() {
        // The failure of the work itself is the one to tell. The next start tries again.
        const isGone = await rm(draft, { force: true, recursive: true }).then(
          () => true,
          () => false,
        )
        if (!isGone) return
        presentNames.delete(name)
        await rm(note, { force: true })
      },
    }
  }

  async openBeside(path: string, mode: number): Promise<FileDraft> {
    const draft = await this.beside(path)
    try {
      const handle = await open(draft.path, 'wx', mode)
      return { ...draft, handle, discard: () => handle.close().finally(draft.discard) }
    } catch (error) {
      await draft.discard()
      throw error
    }
  }
}

async function removeAbandoned(note: string): Promise<void> {
  const draft = await readlink(note)
  if (basename(draft) !== basename(note)) return
  const { changeThreads } = await import('./changes/change-threads')
  await changeThreads.use(thread => thread.call('discard', draft)).finally(() => unlink(note))
}
