import { isAbsolute, resolve } from 'node:path'
import { askDisk } from '../../infrastructure/ask-disk'
import { fileFailure, invalidArgument } from '../requests/failure'

/** No system takes more. */
export const LONGEST_PATH = 4096

/** Without ".", "..", doubled and trailing slashes. */
export function cleanPath(path: string): string {
  if (path.length > LONGEST_PATH) throw fileFailure({ code: 'ENAMETOOLONG' }, `${path.slice(0, 100)}…`)
  if (!isAbsolute(path) || path.includes('\0')) throw invalidArgument(`The path must be absolute: ${path}`)
  return resolve(path)
}

/** Errors of the system become words with the path in them. */
export async function atPath<Result>(
  path: string,
  use: (path: string) => Result | Promise<Result>,
): Promise<Result> {
  const clean = cleanPath(path)
  try {
    return await askDisk(clean, () => use(clean))
  } catch (error) {
    throw fileFailure(error, clean)
  }
}
