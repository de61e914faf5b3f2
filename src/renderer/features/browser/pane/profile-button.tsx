import { Check } from 'lucide-react'
import { useState } from 'react'
import { useStore } from 'zustand'
import {
  type BrowserProfile,
  browserProfile,
  withProfileDisplayName,
} from '../../../../domain/browser/browser-profiles'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import { useTranslator } from '../../../kit/localization/use-translator'
import { ToolbarMenu } from '../../../kit/popups/toolbar-menu'
import { openTarget } from '../../../model/targets/open-target'
import { ProfileAvatar } from '../profile-avatar'
import { useBrowserProfiles } from '../profiles'
import { changeBrowserTab } from '../tabs/browser-tabs'
import { rememberBrowserProfile } from '../tabs/open-browser-view'
import type { TabPage } from './tab-page'

/** Tells whose sign-ins the page has, and opens it with those of another profile. */
export function ProfileButton({ tab, page }: { tab: BrowserTabView; page: TabPage }) {
  const { t } = useTranslator()
  const profiles = useBrowserProfiles()
  const isThere = useStore(page.status, status => status.isThere)
  const [anchor, setAnchor] = useState<DOMRect | null>(null)
  const named = (id: string | null) =>
    withProfileDisplayName(browserProfile(profiles, id), t('browser.menus.defaultProfileName'))
  const current = named(tab.browserProfileId)
  const { name } = current

  const choose = (profile: BrowserProfile) => {
    setAnchor(null)
    if (profile.id === current.id) return
    const browserProfileId = profile.id || null
    rememberBrowserProfile({ ...tab, browserProfileId })
    changeBrowserTab(tab.id, { browserProfileId })
  }

  const manageProfiles = () => {
    setAnchor(null)
    openTarget({ settingsPage: 'settings.browser' })
  }

  return (
    <>
      <button
        type="button"
        className="browser-profile is-foldable"
        data-guide="browser-profile"
        title={t('browser.toolbar.profileTitle', { name })}
        aria-label={t('browser.toolbar.profileLabel', { name })}
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        disabled={!isThere}
        onClick={({ currentTarget }) => setAnchor(currentTarget.getBoundingClientRect())}
      >
        <ProfileAvatar profile={current} />
        {profiles.profiles.length > 0 && <span className="browser-profile-name">{name}</span>}
      </button>
      {anchor && (
        <ToolbarMenu label={t('browser.menus.profiles')} anchor={anchor} onClose={() => setAnchor(null)}>
          <p className="empty-note">{t('browser.menus.openTabIn')}</p>
          {[named(null), ...profiles.profiles].map(profile => (
            <button
              key={profile.id}
              type="button"
              className="row"
              role="menuitemradio"
              aria-checked={profile.id === current.id}
              onClick={() => choose(profile)}
            >
              <ProfileAvatar profile={profile} />
              <span>{profile.name}</span>
              {profile.id === '' && <small>{t('browser.menus.defaultProfileHint')}</small>}
              {profile.id === current.id && <Check className="browser-menu-check" />}
            </button>
          ))}
          <hr />
          <button type="button" className="row" role="menuitem" onClick={manageProfiles}>
            {t('browser.menus.manageProfiles')}
          </button>
        </ToolbarMenu>
      )}
    </>
  )
}
