import { join } from 'node:path'
import type { passwordChannels } from '../../domain/channels/password-channels'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { computer } from '../../shell/application'
import { popUp, question } from '../../shell/front'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireString } from '../hub/validators'
import { nativePart } from '../native-part'
import { browserPasskeyStatus } from '../passkeys/browser-passkeys'
import type { BrowserCredentialStore } from './browser-credential-store'

const KEY_PROGRAM = 'Quillfen Browser Import'

/** What the settings do with saved logins. */
export function passwordRequests(vault: BrowserCredentialStore): RequestHandlers<typeof passwordChannels> {
  return {
    listBrowserPasswords: () => vault.list(),
    removeBrowserPassword: (_from, id) => vault.remove(requireString(id, 'Login id')),
    listBrowserPasswordExceptions: () => vault.blockedOrigins(),
    allowBrowserPasswordSaving: (_from, origin) => vault.unblock(requireString(origin, 'Origin')),
    importBrowserPasswords: ({ window }) => importFromChrome(window, vault),
    browserPasskeyStatus,
  }
}

async function importFromChrome(window: AppWindow, vault: BrowserCredentialStore): Promise<number | null> {
  if (process.platform !== 'darwin') throw new Error(t('browser.passwordImport.errors.macOSOnly'))
  const { chromeProfiles, importChromeLogins } = await import('./chrome-password-import')
  const dataFolder = join(computer.applicationData, 'Google', 'Chrome')
  const profiles = await chromeProfiles(dataFolder)
  if (profiles.length === 0) throw new Error(t('browser.passwordImport.errors.noProfiles'))
  const chosen = await popUp(
    window,
    profiles.map(({ id, name }) => ({ label: name, detail: id })),
  )
  if (chosen === null || !(await confirmImport(window))) return null
  return vault.save(await importChromeLogins(dataFolder, profiles[chosen]!.id, nativePart(KEY_PROGRAM)))
}

async function confirmImport(over: AppWindow): Promise<boolean> {
  const answer = await question({
    over,
    tone: 'question',
    message: t('browser.passwordImport.confirmMessage'),
    detail: t('browser.passwordImport.confirmDetail'),
    buttons: [t('common.actions.cancel'), t('browser.passwordImport.importButton')],
    enter: 1,
    escape: 0,
  })
  return answer === 1
}
