import { SCROLLBACK_LINES, type ServiceSettings } from '../../domain/machines/service-settings'
import { isPlainRecord } from '../../domain/plain-record'
import { accountRecord } from '../account-record'
import { isProgram } from '../files/is-program'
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

function shellOfAccount(): string {
  return accountRecord()?.shell || '/bin/sh'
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
