import { isAbsolute, resolve } from 'node:path'
import { invalidArgument } from '../requests/failure'

/** Without ".", "..", doubled and trailing slashes. */
export function cleanPath(path: string): string {
  if (!isAbsolute(path) || path.includes('\0')) throw invalidArgument(`The path must be absolute: ${path}`)
  return resolve(path)
}
