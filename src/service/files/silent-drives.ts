import { realpath } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { containsFilePath } from '../../domain/files/paths'
import { askDisk, LONGEST_LOOK_MS } from '../../infrastructure/ask-disk'
import { listMounts } from '../machine/disks'
import { inPieces } from '../requests/encode-in-turns'
import { withinTime } from '../requests/failure'

/** Each silent drive holds one of the threads that all others need. Where there are more, the rest counts as silent, too. */
const MOST_SILENT = 4

/**
 * Where drives begin that do not answer, as they are reached from the folder. To be asked before a thread reads much of
 * it one after another, since such a drive would hold the thread for ever.
 */
export async function silentDrives(folder: string): Promise<Set<string>> {
  const place = await realpath(folder)
  const mounts = (await listMounts()).map(({ mountPoint }) => mountPoint)
  const silent: string[] = []
  for (const some of inPieces(mounts, MOST_SILENT)) {
    const answers = silent.length < MOST_SILENT ? await Promise.all(some.map(isThere)) : []
    silent.push(...some.filter((_, index) => !answers[index]))
  }
  return new Set(
    silent.map(path => (containsFilePath(place, path) ? join(folder, relative(place, path)) : path)),
  )
}

function isThere(path: string): Promise<boolean> {
  const look = askDisk(path, () => true)
  return withinTime(look, LONGEST_LOOK_MS).catch(() => false)
}
