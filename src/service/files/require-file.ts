/*
 * Rejects unless the path, with links followed, leads to a regular file; a failed look is reported
 * with the path.
 */
import { stat } from 'node:fs/promises'
import { askDisk } from '../../infrastructure/ask-disk'
import { fileFailure, invalidArgument } from '../requests/failure'

export async function requireFile(path: string): Promise<void> {
  const found = await askDisk(path, () => stat(path)).catch(error => Promise.reject(fileFailure(error, path)))
  if (!found.isFile()) throw invalidArgument(`This is not a file: ${path}`)
}
