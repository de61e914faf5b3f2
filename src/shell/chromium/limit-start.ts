import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import { profileFolder } from './profile'

const LOOK_AT_DISK_MS = 10_000
/** At its first start Chromium asks the disk four hundred times, one after the other, and a busy network drive takes its time. */
const LONGEST_START_MS = 600_000
/** Chromium comes up with as little room. */
const NEEDED_BYTES = 16 * 1024

/**
 * On a slow disk Chromium answers late, and on a full one never. Tells when there is no more use in waiting, and why, until
 * what it returns is called.
 */
export function limitStart(giveUp: (reason: string) => void): () => void {
  const timers = [
    setTimeout(() => writeToDisk().catch(error => giveUp(errorMessage(error))), LOOK_AT_DISK_MS),
    // A network drive that has gone answers nobody.
    setTimeout(giveUp, LONGEST_START_MS, 'It does not answer.'),
  ]
  return () => timers.forEach(clearTimeout)
}

/** Where each user has a limit, the disk itself would still tell of free space. */
async function writeToDisk(): Promise<void> {
  const file = join(profileFolder(), 'room')
  try {
    await writeFile(file, Buffer.alloc(NEEDED_BYTES))
  } finally {
    await rm(file, { force: true })
  }
}
