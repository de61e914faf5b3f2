import { rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { errorMessage } from '../../../domain/error-message'
import { atExit } from '../../../infrastructure/at-exit'

/** Removes the hidden file or folder after the work, also when the application quits in the middle of it. */
export async function withDraft(path: string, work: () => Promise<void>): Promise<void> {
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
  }
}
