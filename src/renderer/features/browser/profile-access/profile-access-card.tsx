/*
 * Draws one of four cards, chosen by the access status, and passes a click on to the
 * profile-access store. The card keeps no state of its own. A click changes the store's agreements
 * or states, and the next access it is given decides what it shows.
 */
import { Laptop, LoaderCircle } from 'lucide-react'
import {
  browserProfile,
  browserProfileKey,
  withProfileDisplayName,
} from '../../../../domain/browser/browser-profiles'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import { useTranslator } from '../../../kit/localization/use-translator'
import { explainedQuestion } from '../../../model/dialogs/ask-to-confirm'
import { useMachineName } from '../../../model/state/use-machine-name'
import { ProfileAvatar } from '../profile-avatar'
import { useBrowserProfiles } from '../profiles'
import {
  type BrowserProfileAccessState,
  letProfileContinue,
  retryProfile,
  takeOverProfile,
} from './profile-access'
import './profile-access-card.css'

interface BrowserProfileAccessCardProps {
  tab: BrowserTabView
  /**
   * Without 'ready', the three returns below leave just 'elsewhere', so the last card can read
   * holderName and requesting.
   */
  access: Exclude<BrowserProfileAccessState, { status: 'ready' }>
}

/** Stands where the page will be, until this computer has the sign-ins of its profile. */
export function BrowserProfileAccessCard({ tab, access }: BrowserProfileAccessCardProps) {
  const { t } = useTranslator()
  // Kept apart from the display name, because an agreement is stored under service, key and name.
  // One made under the translated name would not match when hasAgreed looks it up.
  const ownProfile = browserProfile(useBrowserProfiles(), tab.browserProfileId)
  const profile = withProfileDisplayName(ownProfile, t('browser.menus.defaultProfileName'))
  const { name } = profile
  // An empty id counts as null, as in keyOf, so that both name the same entry in the store's
  // states.
  const key = browserProfileKey(profile.id || null)
  const machine = useMachineName()

  if (access.status === 'unasked') {
    const asked = t('settings.browser.profiles.confirmContinuationOn', { name, machine })
    const { title, question } = explainedQuestion(asked)
    return (
      <div className="profile-access">
        <strong>{title}</strong>
        <p>{question}</p>
        <button type="button" className="button" onClick={() => letProfileContinue(ownProfile)}>
          {t('common.actions.ok')}
        </button>
      </div>
    )
  }

  if (access.status === 'preparing') {
    return (
      <p className="profile-access" role="status">
        <LoaderCircle className="spinner" />
        {t('browser.profileAccess.loading', { name })}
      </p>
    )
  }
  // A retry removes the entry from the states. The store then finds the key missing and acquires
  // it again with 'if-free', which takes nothing from another computer.
  if (access.status === 'error') {
    return (
      <div className="profile-access" role="alert">
        <strong>{t('browser.profileAccess.openFailed', { name })}</strong>
        <p>{access.message}</p>
        <button type="button" className="button" onClick={() => retryProfile(key)}>
          {t('browser.profileAccess.tryAgain')}
        </button>
      </div>
    )
  }
  // takeOverProfile sets requesting before its first call, which disables the button, so a second
  // click cannot start a second round of requests. The round asks every 700 ms for up to 8
  // seconds, then forces.
  const { holderName: computer, requesting } = access
  return (
    <button
      type="button"
      className="profile-access"
      disabled={requesting}
      onClick={() => takeOverProfile(key)}
    >
      <ProfileAvatar profile={profile} />
      <strong>{t('browser.profileAccess.inUse', { name, computer })}</strong>
      <small>{t('browser.profileAccess.oneAtATime')}</small>
      <span>
        <Laptop />
        {requesting
          ? t('browser.profileAccess.requesting', { computer })
          : t('browser.profileAccess.useHere')}
      </span>
    </button>
  )
}
