/*
 * Lists the browser profiles of a machine and lets new ones be added. Changes from here and from
 * the single profiles go through one queue, `act`, which runs them one after another and reports
 * their failures. The list itself is not kept here: it comes in with `machine`, and a change shows
 * once that is passed in anew.
 */
import { useRef, useState } from 'react'
import {
  type BrowserProfile,
  browserProfile,
  MAX_BROWSER_PROFILES,
  NO_PROFILE_POLICY,
  nextBrowserProfileColor,
  withProfileDisplayName,
} from '../../../../domain/browser/browser-profiles'
import { t } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import { saveBrowserProfiles } from '../../browser/profiles'
import { SettingRow } from '../rows/setting-rows'
import { showSettingsFailure } from '../settings-store'
import type { BrowserProfileMachine } from './profile-machine'
import { ProfileSettings } from './profile-settings'

/** The profiles of the connected machine. Changes count at once, for everybody who uses it. */
export function BrowserProfilesSettings({ machine }: { machine: BrowserProfileMachine | null }) {
  const { t } = useTranslator()
  // The end of the queue. New work is chained to it, so a change starts after the one before has
  // finished.
  const lastWork = useRef<Promise<unknown>>(Promise.resolve())
  // A count rather than a flag, because several changes can be queued: three quick presses give 3,
  // and the section stays busy until it is back at 0.
  const [workCount, setWorkCount] = useState(0)
  const act = (work: () => Promise<unknown>) => {
    setWorkCount(count => count + 1)
    // Called at the press, while the function it returns runs when the work's turn comes. If that
    // one throws, the work is skipped.
    const refuseWhenLeft = refusalWhenLeft()
    // The failure is caught inside the chain, so that one failed change does not keep later ones
    // from running.
    lastWork.current = lastWork.current
      .then(refuseWhenLeft)
      .then(work)
      .catch(showSettingsFailure)
      .finally(() => setWorkCount(count => count - 1))
  }
  // Without the default profile, which is put in front when the list is drawn. The maximum
  // therefore counts only added profiles.
  const profiles = machine?.profiles.profiles ?? []

  return (
    <section
      className="browser-profiles"
      aria-label={t('settings.browser.profiles.sectionLabel')}
      aria-busy={workCount > 0}
    >
      <SettingRow
        id="browser.profiles"
        description={
          machine
            ? t('settings.browser.profiles.description', { machine: machine.label })
            : t('settings.browser.profiles.descriptionDisconnected')
        }
      >
        <button
          type="button"
          className="button"
          disabled={!machine || profiles.length >= MAX_BROWSER_PROFILES}
          onClick={() => act(addProfile)}
        >
          {t('settings.browser.profiles.add')}
        </button>
      </SettingRow>
      {machine ? (
        [browserProfile(machine.profiles, null), ...profiles].map(profile => (
          <ProfileSettings
            key={`${machine.serviceId} ${profile.id}`}
            machine={machine}
            profile={withProfileDisplayName(profile, t('browser.menus.defaultProfileName'))}
            act={act}
          />
        ))
      ) : (
        <p className="empty-note">{t('settings.browser.profiles.connectToManage')}</p>
      )}
    </section>
  )
}

function addProfile(): Promise<void> {
  // Name and colour are worked out from the profiles handed to this callback, not from those last
  // drawn, so additions queued in a row build on one another.
  return saveBrowserProfiles(({ profiles }) => {
    const added: BrowserProfile = {
      id: crypto.randomUUID(),
      name: nextDefaultProfileName(profiles),
      color: nextBrowserProfileColor(profiles),
      policy: NO_PROFILE_POLICY,
    }
    return { profiles: [...profiles, added] }
  })
}

/** The default profile counts as the first. */
function nextDefaultProfileName(profiles: readonly BrowserProfile[]): string {
  // With no added profile the first try is 2, with two it is 4. If profile 2 was deleted and 3 is
  // left, the try starts at 3, finds it taken and gives 4.
  for (let index = profiles.length + 2; ; index++) {
    const name = t('settings.browser.profiles.defaultName', { index })
    if (!profiles.some(profile => profile.name === name)) return name
  }
}
