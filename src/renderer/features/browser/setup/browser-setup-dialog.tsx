/*
 * Collects a start page and a destination for agents' links, and hands both to the setup in one
 * call. The fields are local state that starts from the given setup, so nothing is stored until
 * the user submits. While the call runs the dialog is busy: its buttons are disabled and it cannot
 * be closed. A failure is shown inside the dialog with the entries kept, so the user can try
 * again. Importing passwords is offered on a Mac only.
 */
import { Globe, MessageSquare, MousePointerClick, Users } from 'lucide-react'
import { useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { TextKey } from '../../../../locales/text-key'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { IS_MAC } from '../../../kit/keys/is-mac'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import { agentLinkDestinationOptions } from '../agent-link-destinations'
import { ImportBrowserPasswordsRow } from '../passwords/import-browser-passwords-row'
import { type BrowserSetup, browserSetup, completeBrowserSetup } from './browser-setup'
import './browser-setup-dialog.css'

/**
 * Limits what can be typed or pasted into the field; a longer initial value is not shortened by
 * it.
 */
const LONGEST_HOMEPAGE = 2048

/** Introduces the browser before its first page, with the choices that it depends on. */
export function BrowserSetupDialog({ initial }: { initial: BrowserSetup }) {
  const { t } = useTranslator()
  // The initial value is read on the first render only, so a later change of the prop does not
  // overwrite what the user has typed. It is also compared on focus: the text is selected for
  // quick replacement as long as it is unchanged, and left alone once it has been edited.
  const [browserHomepage, setHomepage] = useState(initial.browserHomepage)
  const [agentLinkDestination, setDestination] = useState(initial.agentLinkDestination)
  // Also takes the close handler away from the dialog, so that it cannot be dismissed while the
  // setup is still being completed.
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const submit = async () => {
    // Disabled buttons do not cover every way to submit, so a second submit during the first is
    // turned away here as well.
    if (isBusy) return
    setBusy(true)
    // Clears the message of an earlier attempt, which would otherwise stand beside the new one
    // while it runs.
    setError(null)
    // The rejection is turned into the error text here, so the line after it runs on success and
    // on failure, and the dialog does not stay busy.
    await completeBrowserSetup({ browserHomepage, agentLinkDestination }).catch(failure =>
      setError(shownErrorMessage(failure)),
    )
    setBusy(false)
  }
  // Used twice: as the visible caption and as the accessible name of the select, because that
  // field is a plain block and not a label element tied to a control.
  const linksLabel = t('settings.rows.browser.agent-links.label')

  return (
    <Dialog
      label={t('browser.setup.title')}
      title={t('browser.setup.heading')}
      explanation={t('browser.setup.tagline')}
      icon={
        <p className="dialog-eyebrow">
          <Globe />
          {t('browser.setup.eyebrow')}
        </p>
      }
      onSubmit={submit}
      onClose={isBusy ? undefined : browserSetup.close}
      footer={
        <>
          <small className="browser-setup-later">{t('browser.setup.changeLater')}</small>
          <button type="button" className="button" disabled={isBusy} onClick={browserSetup.close}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" disabled={isBusy}>
            {t(isBusy ? 'browser.setup.opening' : 'browser.setup.start')}
          </button>
        </>
      }
    >
      <BrowserConnectionIntro />
      <h3 className="browser-setup-basics">{t('browser.setup.basics')}</h3>
      <label className="field">
        <span>{t('browser.setup.startPage')}</span>
        <input
          type="text"
          value={browserHomepage}
          maxLength={LONGEST_HOMEPAGE}
          placeholder="https://example.com"
          spellCheck={false}
          onFocus={({ target }) => browserHomepage === initial.browserHomepage && target.select()}
          onChange={({ target }) => setHomepage(target.value)}
        />
        <small>{t('browser.setup.startPageHint')}</small>
      </label>
      <div className="field">
        <span>{linksLabel}</span>
        <AppSelect
          ariaLabel={linksLabel}
          options={agentLinkDestinationOptions()}
          value={agentLinkDestination}
          onChange={setDestination}
        />
        <small>{t('browser.agentLinks.hint')}</small>
      </div>
      {IS_MAC && <ImportBrowserPasswordsRow />}
      <ModalError text={error} />
    </Dialog>
  )
}

/**
 * Each row is icon, title key and text key. The type check catches a key that has no text, while
 * the const assertion keeps the exact literals. The title key doubles as the list key, so no two
 * rows may share a title.
 */
const INTRODUCTION = [
  [Users, 'browser.agentDialog.intro.sharedTitle', 'browser.agentDialog.intro.shared'],
  [MousePointerClick, 'browser.agentDialog.intro.togetherTitle', 'browser.agentDialog.intro.together'],
  [MessageSquare, 'browser.agentDialog.intro.reviewTitle', 'browser.agentDialog.intro.review'],
] as const satisfies readonly (readonly [typeof Users, TextKey, TextKey])[]

/** What an agent and its user do with one page. */
function BrowserConnectionIntro() {
  const { t } = useTranslator()
  return (
    <ul className="browser-intro">
      {INTRODUCTION.map(([Icon, title, text]) => (
        <li key={title}>
          <Icon />
          <span>
            <strong>{t(title)}</strong>
            <small>{t(text)}</small>
          </span>
        </li>
      ))}
    </ul>
  )
}
