import { existsSync, realpathSync } from 'node:fs'
import { homedir } from 'node:os'
import { accountRecord } from './account-record'

/**
 * Where a path really leads, past links and doubled slashes, as the system's own programs tell it: on a Mac in the disk's
 * spelling. One that leads nowhere stays as it is.
 */
export function resolvedPath(path: string): string {
  return existsSync(path) ? realpathSync.native(path) : path
}

/** Whether HOME is the account's own home folder. Another one is an installation of its own. */
export function isAccountHome(): boolean {
  const account = accountRecord()
  return account !== undefined && resolvedPath(homedir()) === resolvedPath(account.homedir)
}
