import { accessSync, constants, statSync } from 'node:fs'
import { isAbsolute } from 'node:path'
import type { NewTerminal } from '../../keeper-link'
import { Failure, fileFailure } from '../../requests/failure'

/** A pty takes any command, and only its screen would tell what was wrong with it. */
export function checkStart({ program, folder }: NewTerminal): void {
  check(folder, () => {
    if (!statSync(folder).isDirectory()) throw new Failure('ENOTDIR', `Not a directory: ${folder}`)
    accessSync(folder, constants.X_OK)
  })
  if (isAbsolute(program)) check(program, () => accessSync(program, constants.X_OK))
}

function check(path: string, look: () => void): void {
  try {
    look()
  } catch (error) {
    throw fileFailure(error, path)
  }
}
