/*
 * Tells whether an absolute path leads to a regular file that this process may execute; any
 * failure means no.
 */
import { constants } from 'node:fs'
import { access, stat } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import { askDisk } from '../../infrastructure/ask-disk'

export async function isProgram(path: string): Promise<boolean> {
  if (!isAbsolute(path)) return false
  try {
    await askDisk(path, () => access(path, constants.X_OK))
    // Folders pass the check for `X_OK` too when they may be entered.
    return (await stat(path)).isFile()
  } catch {
    return false
  }
}
