import { stat } from 'node:fs/promises'
import { Failure, fileFailure, withinTime } from '../requests/failure'

/** A network drive that does not answer must not keep a terminal waiting until its client has given up. */
const LONGEST_LOOK_MS = 10_000

export async function requireFolder(path: string): Promise<void> {
  const found = await withinTime(stat(path), LONGEST_LOOK_MS).catch((error: unknown) => {
    throw fileFailure(error, path)
  })
  if (!found.isDirectory()) throw new Failure('ENOTDIR', `Not a directory: ${path}`)
}

export function isFolderThere(path: string): Promise<boolean> {
  return requireFolder(path).then(
    () => true,
    () => false,
  )
}
