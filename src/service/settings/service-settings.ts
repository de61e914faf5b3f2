import { readFile } from 'node:fs/promises'
import { SCROLLBACK_LINES, type ServiceSettings } from '../../domain/machines/service-settings'
import { isPlainRecord } from '../../domain/plain-record'
import { isProgram } from '../../infrastructure/find-program'
import { accountRecord } from '../account-record'
import { invalidArgument, staleRevision } from '../requests/failure'
import type { Requests } from '../requests/requests'
import { StateFile } from '../state/state-file'
import { numberValue, stringValue } from '../state/value-readers'

type Replacement = Parameters<Requests['replaceServiceSettings']>[0]

export function openServiceSettings(path: string): StateFile<ServiceSettings> {
  return new StateFile(path, freshSettings(), readSettings)
}

export async function replaceServiceSettings(
  settings: StateFile<ServiceSettings>,
  replacement: Replacement,
): Promise<void> {
  const { expectedVersion, shellPath, scrollbackLines, retainSessionsAfterLastDetach } = replacement
  if (scrollbackLines < SCROLLBACK_LINES.least || scrollbackLines > SCROLLBACK_LINES.most) {
    throw invalidArgument('The scrollback must have 100 to 100,000 lines.')
  }
  if (!(await isProgram(shellPath))) {
    throw invalidArgument(`The shell must be an absolute path to a program: ${shellPath}`)
  }
  if (expectedVersion !== settings.value.version) throw staleRevision()
  settings.set({
    version: String(Number(expectedVersion) + 1),
    shellPath,
    scrollbackLines,
    restartRequiredFields: [],
    retainSessionsAfterLastDetach,
  })
}

/** The account's shell stands in for one that has been uninstalled since it was chosen. */
export async function findShell({ shellPath }: ServiceSettings): Promise<string> {
  if (await isProgram(shellPath)) return shellPath
  const accountShell = shellOfAccount()
  return (await isProgram(accountShell)) ? accountShell : '/bin/sh'
}

/** When the service began, or `followAccount` looked last. Containers have users without an account. */
let knownShell: string | undefined

/**
 * Whoever has chosen no other shell than the account's gets the new one after `chsh`. Where a network keeps the accounts,
 * the system may take long to tell, and terminals would wait. Their users get it when the service begins anew.
 */
export async function followAccount(
  settings: StateFile<ServiceSettings>,
  accountsFile = '/etc/passwd',
): Promise<void> {
  const accounts = (await readFile(accountsFile, 'utf8').catch(() => '')).split('\n')
  const own = accounts
    .map(line => line.split(':'))
    .find(([, , userId]) => userId === String(process.getuid!()))
  const [former, shell] = [knownShell, own?.[6]]
  if (!shell || !former || shell === former) return
  knownShell = shell
  const { version, shellPath } = settings.value
  if (shellPath === former)
    settings.set({ ...settings.value, shellPath: shell, version: String(Number(version) + 1) })
}

function shellOfAccount(): string {
  knownShell = accountRecord()?.shell || undefined
  return knownShell ?? '/bin/sh'
}

function freshSettings(): ServiceSettings {
  return {
    version: '1',
    shellPath: shellOfAccount(),
    scrollbackLines: 10_000,
    restartRequiredFields: [],
    retainSessionsAfterLastDetach: true,
  }
}

function readSettings(stored: unknown): ServiceSettings {
  if (!isPlainRecord(stored) || !stored.shellPath) throw new Error('The service settings are no record.')
  return {
    version: stringValue(stored.version),
    shellPath: stringValue(stored.shellPath),
    scrollbackLines: numberValue(stored.scrollbackLines),
    restartRequiredFields: [],
    retainSessionsAfterLastDetach: stored.retainSessionsAfterLastDetach === true,
  }
}
