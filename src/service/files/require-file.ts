import { stat } from 'node:fs/promises'
import { fileFailure, invalidArgument } from '../requests/failure'
import { askDisk } from './ask-disk'

export async function requireFile(path: string): Promise<void> {
  const found = await askDisk(path, () => stat(path)).catch(error => Promise.reject(fileFailure(error, path)))
  if (!found.isFile()) throw invalidArgument(`This is not a file: ${path}`)
}
