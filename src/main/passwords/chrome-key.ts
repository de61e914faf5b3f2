import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { t } from '../../locales/i18n'

/** The system may ask the user for access. */
const KEY_LIMIT_MS = 120_000
const MAX_KEY_BYTES = 4096

/** What Node.js tells of a program that has failed. */
interface ProgramFailure {
  code?: unknown
  killed?: boolean
  stdout?: Buffer
  stderr?: Buffer
}

/** The passphrase under which Chrome stores passwords, byte for byte. The caller wipes it. */
export async function readChromeKey(program: string): Promise<Buffer> {
  try {
    const options = { encoding: 'buffer', timeout: KEY_LIMIT_MS, maxBuffer: MAX_KEY_BYTES } as const
    return (await promisify(execFile)(program, ['chrome-key'], options)).stdout
  } catch (failure) {
    throw new Error(chromeKeychainFailure(failure as ProgramFailure))
  }
}

/** Says why there is no key, without a word of what the program has written. */
function chromeKeychainFailure(failure: ProgramFailure): string {
  failure.stdout?.fill(0)
  return t('browser.passwordImport.errors.notImported', { reason: reasonOf(failure) })
}

function reasonOf({ code, killed, stderr }: ProgramFailure): string {
  const told = stderr?.toString() ?? ''
  const status = /^keychain-status:(-?[0-9]+)\s*$/.exec(told)?.[1]
  if (told.trim() === 'keychain-no-ui-session') return t('browser.passwordImport.errors.noUiSession')
  switch (status && Number(status)) {
    case -25308:
      return t('browser.passwordImport.errors.promptUnavailable')
    case -128:
    case -25293:
      return t('browser.passwordImport.errors.denied')
    case -25300:
      return t('browser.passwordImport.errors.safeStorageMissing')
  }
  if (code === 'ENOENT') return t('browser.passwordImport.errors.helperMissing')
  if (killed) return t('browser.passwordImport.errors.timedOut')
  if (status) return t('browser.passwordImport.errors.keychainFailed', { status })
  return t('browser.passwordImport.errors.helperFailed')
}
