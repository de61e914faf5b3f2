import { realpath } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { containsFilePath } from '../../domain/files/paths'
import { askDisk, LONGEST_LOOK_MS } from '../../infrastructure/ask-disk'
import { listMounts } from '../machine/disks'
import { withinTime } from '../requests/failure'

/**
 * Where drives begin that do not answer, as they are reached from the folder. To be asked before a thread reads much of
 * it one after another, since such a drive would hold the thread for ever.
 */
export async function silentDrives(folder: string): Promise<Set<string>> {
  const place = await realpath(folder)
  const mounts = (await listMounts()).map(({ mountPoint }) => mountPoint)
  const answers = mounts.map(path =>
    withinTime(
      askDisk(path, () => true),
      LONGEST_LOOK_MS,
    ).catch(() => false),
  )
  const isThere = await Promise.all(answers)
  const silent = mounts.filter((_, index) => !isThere[index])
  return new Set(
    silent.map(path => (containsFilePath(place, path) ? join(folder, relative(place, path)) : path)),
  )
}
