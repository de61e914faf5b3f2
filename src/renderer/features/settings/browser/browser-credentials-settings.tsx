/*
 * Shows the saved logins, the sites excluded from saving, and the state of passkeys. The two lists
 * are copies of what the browser side holds: a change is sent there first, and both lists are read
 * again afterwards instead of being edited here. While a change runs, the buttons that would start
 * another are disabled. The passkey section stands apart and just reads its status once.
 */
import { ChevronRight } from 'lucide-react'
import { useEffect, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { PasskeyStatus } from '../../../../domain/passkeys/passkey-status'
import type { ListedLogin } from '../../../../domain/passwords/saved-login'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { IS_MAC } from '../../../kit/keys/is-mac'
import { useTranslator } from '../../../kit/localization/use-translator'
import { ImportBrowserPasswordsRow } from '../../browser/passwords/import-browser-passwords-row'
import { RowCopy } from '../rows/setting-rows'

/** The saved logins without their passwords, and the sites that never save any. Changes count at once. */
export function BrowserCredentialsSettings() {
  const { t } = useTranslator()
  const [logins, setLogins] = useState<readonly ListedLogin[]>([])
  const [exceptions, setExceptions] = useState<readonly string[]>([])
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const load = async () => {
    // Both lists are awaited before either is set, so if one cannot be read, both keep their
    // earlier content.
    const lists = await Promise.all([quilfen.listBrowserPasswords(), quilfen.listBrowserPasswordExceptions()])
    setLogins(lists[0])
    setExceptions(lists[1])
  }
  const showError = (failure: unknown) => setError(shownErrorMessage(failure))
  // Takes work that has already begun, not a function that begins it. Deleting a login and
  // allowing a site to save again both go through here and share one busy state and one error
  // text.
  const act = async (work: Promise<void>) => {
    setBusy(true)
    setError('')
    // The lists are read again only if the work succeeded. Failures of the work and of the reading
    // both end in showError, so the line that ends the busy state is reached either way.
    await work.then(load).catch(showError)
    setBusy(false)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is changed elsewhere shows when the section is opened again
  useEffect(() => {
    // The first reading does not count as busy. Until it is done the login count is 0 and the list
    // of excluded sites is left out.
    load().catch(showError)
  }, [])

  return (
    <>
      <section
        className="browser-credentials"
        aria-label={t('settings.browser.credentials.passwordsLabel')}
        data-setting-id="browser.passwords"
      >
        {IS_MAC && <ImportBrowserPasswordsRow onImported={load} />}
        <p className="browser-settings-note">
          {t(`settings.browser.credentials.${IS_MAC ? 'hint' : 'hintWithoutImport'}`)}
        </p>
        <ModalError text={error} />
        <SavedLogins
          logins={logins}
          isBusy={isBusy}
          onDelete={id => act(quilfen.removeBrowserPassword(id))}
        />
        {exceptions.length > 0 && (
          <ul aria-label={t('settings.browser.credentials.neverSaveSites')}>
            {exceptions.map(origin => (
              <li key={origin} className="settings-row">
                <RowCopy label={origin} description={t('settings.browser.credentials.savingOff')} />
                <button
                  type="button"
                  className="button"
                  disabled={isBusy}
                  onClick={() => act(quilfen.allowBrowserPasswordSaving(origin))}
                >
                  {t('settings.browser.credentials.allowSaving')}
                </button>
              </li>
            ))}
          </ul>
        )}
      </section>
      <PasskeySettings />
    </>
  )
}

interface SavedLoginsProps {
  logins: readonly ListedLogin[]
  /**
   * True while any change from this section runs, not just the deletion of a login, so that
   * changes do not overlap.
   */
  isBusy: boolean
  onDelete: (id: string) => void
}

/**
 * The number of logins is in the summary even while the list is closed. The details element itself
 * opens and closes; onToggle copies its state, so that rows exist only while it is open and are
 * removed again on closing.
 */
function SavedLogins({ logins, isBusy, onDelete }: SavedLoginsProps) {
  const { t } = useTranslator()
  // There may be thousands, which nobody sees until then.
  const [isOpen, setOpen] = useState(false)

  return (
    <details className="browser-disclosure" onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary className="row">
        <ChevronRight />
        {t('settings.browser.credentials.passwordsLabel')} <small>{logins.length}</small>
      </summary>
      {isOpen && logins.length === 0 && (
        <p className="empty-note">{t('settings.browser.credentials.noPasswords')}</p>
      )}
      {isOpen && logins.length > 0 && (
        <ul aria-label={t('settings.browser.credentials.savedLogins')}>
          {logins.map(({ id, origin, username }) => (
            <li key={id} className="settings-row">
              <RowCopy
                label={username || t('settings.browser.credentials.noUsername')}
                description={origin}
              />
              <button
                type="button"
                className="button danger-button"
                aria-label={t('settings.browser.credentials.deleteLogin', { username, origin })}
                disabled={isBusy}
                onClick={() => onDelete(id)}
              >
                {t('common.actions.delete')}
              </button>
            </li>
          ))}
        </ul>
      )}
    </details>
  )
}

/**
 * Maps a status to the last part of its message key, for example 'permission-required' to
 * permissionRequired. 'checking' and 'failed' are states of this view, added to those that are
 * reported. Because of `satisfies`, a new PasskeyStatus without an entry here is a type error.
 */
const passkeyStatusKeys = {
  checking: 'checking',
  unsupported: 'unsupported',
  'entitlement-required': 'entitlementRequired',
  'permission-required': 'permissionRequired',
  denied: 'denied',
  ready: 'ready',
  failed: 'failed',
} as const satisfies Record<PasskeyStatus | 'checking' | 'failed', string>

function PasskeySettings() {
  const { t } = useTranslator()
  // Stays 'checking' until the request below is answered.
  const [status, setStatus] = useState<keyof typeof passkeyStatusKeys>('checking')
  const label = t('settings.rows.browser.passkeys.label')
  const shownStatus = t(`settings.browser.credentials.passkeyStatus.${passkeyStatusKeys[status]}`)
  // A full-width stop brings its own space.
  const space = shownStatus.endsWith('。') ? '' : ' '
  // The space belongs to the note, so that the status has no trailing blank where there is no
  // note. "Ready." would be followed by a space and the note, but a text that ends in "。" by the
  // note directly.
  const importNote = IS_MAC ? space + t('settings.browser.credentials.passkeyImportNote') : ''

  useEffect(() => {
    // A failed request becomes a status of its own, shown in the same row, and does not reach the
    // error text of the passwords.
    quilfen.browserPasskeyStatus().then(setStatus, () => setStatus('failed'))
  }, [])

  return (
    <section className="settings-row" aria-label={label} data-setting-id="browser.passkeys">
      <RowCopy label={label} description={shownStatus + importNote} />
    </section>
  )
}
