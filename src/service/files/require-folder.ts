import { stat } from 'node:fs/promises'
import { askDisk } from '../../infrastructure/ask-disk'
import { Failure, fileFailure, withinTime } from '../requests/failure'

/** A network drive that does not answer must not keep a terminal waiting until its client has given up. */
const LONGEST_LOOK_MS = 10_000

export async function requireFolder(path: string): Promise<void> {
  const look = askDisk(path, () => stat(path))
  const found = await withinTime(look, LONGEST_LOOK_MS).catch((error: unknown) => {
    throw fileFailure(error, path)
  })
  if (!found.isDirectory()) throw new Failure('ENOTDIR', `Not a directory: ${path}`)
}

/** One that cannot be looked at, as on a drive that has lost its connection, is not missing. */
export function isFolderThere(path: string): Promise<boolean> {
  return requireFolder(path).then(
    () => true,
    error => error.code !== 'ENOENT' && error.code !== 'ENOTDIR',
  )
}
