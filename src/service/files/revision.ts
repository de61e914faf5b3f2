import { createHash } from 'node:crypto'
import type { BigIntStats } from 'node:fs'
import { stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { mountPointOf } from '../../domain/files/mounts'
import { ancestorFolderPaths, containsFilePath } from '../../domain/files/paths'
import { listMounts } from '../machine/disks'
import { undefinedWhenMissing } from './when-missing'

/** Programs can set the time of modification back, but not the time of change. */
export function revisionOf({ ino, size, mtimeNs, ctimeNs }: BigIntStats): string {
  return `${ino}-${size}-${mtimeNs}-${ctimeNs}`
}

/** Of what the path leads to. Empty when that is nothing. */
export async function readRevision(path: string): Promise<string> {
  const found = await stat(path, { bigint: true }).catch(undefinedWhenMissing)
  return found ? revisionOf(found) : ''
}

/**
 * What clients get after a file's revision, and hand back with a save: where its disk begins, since that has another
 * number each time it is mounted. Empty on the disk of the home, which cannot go. The path has no links.
 */
export async function diskMark(path: string): Promise<string> {
  const mountPoint = mountPointOf(await listMounts(), path)
  return containsFilePath(mountPoint, homedir()) ? '' : markOf(mountPoint)
}

/** Whether the path leads into the folder that a disk has left behind, going by a text that ends with its mark. */
export async function isDiskGone(marked: string, path: string): Promise<boolean> {
  const place = ancestorFolderPaths('/', path).find(folder => marked.endsWith(markOf(folder)))
  return place !== undefined && !(await listMounts()).some(({ mountPoint }) => mountPoint === place)
}

function markOf(mountPoint: string): string {
  return `@${createHash('sha256').update(mountPoint).digest('hex').slice(0, 16)}`
}
