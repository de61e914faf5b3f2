import { rmSync } from 'node:fs'
import { mkdir, readdir, readlink, rm, symlink } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import { atExit } from '../../../infrastructure/at-exit'

/** Has a link to each draft, by which the next start finds those of an application that was killed. */
let notesFolder: string | undefined

/** Removes the hidden file or folder after the work, also when the application quits in the middle of it. */
export async function withDraft(path: string, work: () => Promise<void>): Promise<void> {
  const note = notesFolder && join(notesFolder, basename(path))
  // A full disk at home must not keep anybody from saving to another.
  if (note) await symlink(path, note).catch(error => console.error(`Cannot note the draft ${path}:`, error))
  const release = atExit(() => {
    try {
      rmSync(path, { recursive: true, force: true })
    } catch (failure) {
      // Others still have to release what is theirs.
      console.error(errorMessage(failure))
    }
  })
  try {
    await work()
  } finally {
    await rm(path, { recursive: true, force: true }).finally(release)
    if (note) await rm(note, { force: true })
  }
}

/** Removes what a killed application has left, and has later drafts noted in the same folder. */
export async function sweepDrafts(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const abandoned = await readdir(folder)
  notesFolder = folder
  for (const name of abandoned) {
    const note = join(folder, name)
    const draft = await readlink(note)
    if (basename(draft) === name) await rm(draft, { recursive: true, force: true })
    await rm(note)
  }
}
