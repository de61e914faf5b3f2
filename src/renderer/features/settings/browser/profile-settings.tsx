/*
 * Shows one browser profile of a machine and lets the user rename, recolour, clear or delete it
 * and switch its two policies. Changes do not wait for the dialog's Save: they are handed to act
 * as work, mostly after a question. Edits of the profile itself end in saveProfile, which merges
 * them into the current list or, for the default profile, into the default policy. Turning
 * continuation off on this computer takes a longer path that also acquires and relinquishes the
 * profile's storage.
 */
import { Trash2 } from 'lucide-react'
import { type KeyboardEvent, useEffect, useState } from 'react'
import {
  type BrowserProfile,
  type BrowserProfilePolicy,
  colorAfter,
  MAX_BROWSER_PROFILE_NAME,
  normalizeBrowserProfileName,
} from '../../../../domain/browser/browser-profiles'
import type { BrowserDataSummary } from '../../../../domain/browser/browser-view'
import { classifyContinuationUnavailable } from '../../../../domain/browser/continuation-unavailable'
import { formatByteSize } from '../../../../domain/machines/system-details'
import { activeLocale, t } from '../../../../locales/i18n'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { askToConfirm, explainedQuestion } from '../../../model/dialogs/ask-to-confirm'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import { ProfileAvatar } from '../../browser/profile-avatar'
import { saveBrowserProfiles } from '../../browser/profiles'
import { SwitchRow } from '../rows/setting-rows'
import { showSettingsFailure } from '../settings-store'
import type { BrowserProfileMachine } from './profile-machine'

interface ProfileSettingsProps {
  machine: BrowserProfileMachine
  profile: BrowserProfile
  /** One thing after another; what fails is shown by the dialog. */
  act: (work: () => Promise<unknown>) => void
}

/**
 * Holds only what changes; fields left out keep their stored values. The policy is partial as
 * well, so one switch can be saved without touching the other.
 */
interface ProfileChange {
  name?: string
  color?: string
  policy?: Partial<BrowserProfilePolicy>
}

export function ProfileSettings({ machine, profile, act }: ProfileSettingsProps) {
  const { t } = useTranslator()
  const { id, name, policy } = profile
  // The default profile has the empty string as its id. It cannot be renamed, recoloured or
  // deleted, but its data can be cleared and its policy changed.
  const isDefault = id === ''
  // Asked only while continuation is off. Once it is on, the switch stays usable whatever the
  // machine reports, so that it can be turned off.
  const refusal = policy.continuation ? undefined : continuationRefusal(machine)
  // Storage calls name the default profile by null, not by the empty string used in the list.
  const storage = { serviceId: machine.serviceId, browserProfileId: id || null, local: machine.local }
  // Undefined until the first reading arrives; the header says meanwhile that the data is being
  // read.
  const [data, setData] = useState<BrowserDataSummary>()
  const readData = () => quilfen.getBrowserDataSummary(storage).then(setData)

  // biome-ignore lint/correctness/useExhaustiveDependencies: one element stands for one profile of one machine
  useEffect(() => {
    // This first reading runs outside act, so it has to report its own failure.
    readData().catch(showSettingsFailure)
  }, [])

  // One after the other: if clearing the site data fails, the cache is not touched.
  const clearData = async () => {
    await quilfen.clearBrowserData(storage, 'site-data')
    await quilfen.clearBrowserData(storage, 'cache')
  }
  // The question is asked before act is called, so nothing is queued while the user decides.
  // Afterwards the summary is read again, as the figures shown would otherwise be the old ones.
  const askToClear = async () => {
    const title = t('settings.browser.profiles.clearData')
    const question = t('settings.browser.profiles.confirmClearData', { name })
    if (!(await askToConfirm({ title, question, action: title }))) return
    act(async () => {
      await clearData()
      await readData()
    })
  }
  const askToDelete = async () => {
    const title = t('settings.browser.profiles.deleteProfile')
    const question = t('settings.browser.profiles.confirmDelete', { name })
    if (!(await askToConfirm({ title, question, action: title }))) return
    act(async () => {
      // The profile is taken out of the list first. If that cannot be saved, clearData is not
      // reached, and the profile that is still listed keeps its data. The filter works on the list
      // handed in at saving, not on the one last rendered.
      await saveBrowserProfiles(({ profiles }) => ({ profiles: profiles.filter(other => other.id !== id) }))
      await clearData()
    })
  }
  const change = (changed: ProfileChange) => act(() => saveProfile(id, changed))
  // Both directions need a confirmation. Turning it on, or turning it off for a remote machine,
  // only saves the policy; turning it off on this computer goes through stopContinuing.
  const changeContinuation = async (continuation: boolean) => {
    const question = t(
      continuation
        ? 'settings.browser.profiles.confirmContinuationOn'
        : 'settings.browser.profiles.confirmContinuationOff',
      { name, machine: machine.label },
    )
    const title = t('settings.rows.browser.profile-continuation.label')
    // A text with a blank line in it is split by explainedQuestion into the parts of the dialog;
    // any other is asked whole, under the label of the row.
    const parts = question.includes('\n\n') ? explainedQuestion(question) : { title, question }
    // It may begin with "this computer".
    if (machine.local) parts.question = parts.question.replace(/^./u, letter => letter.toUpperCase())
    if (!(await askToConfirm({ ...parts, action: t('common.actions.ok') }))) return
    if (continuation || !machine.local) change({ policy: { continuation } })
    else act(stopContinuing)
  }
  /** Other computers lose the sign-ins; the machine itself goes on with them. */
  const stopContinuing = async () => {
    // Obtained before the wait and called right after it. If that call throws, the policy is not
    // saved and the profile is not relinquished.
    const refuseWhenLeft = refusalWhenLeft()
    // Sign-ins that cannot be read any more must not keep the user from an end to it.
    await quilfen.acquireBrowserProfile(storage, 'force').catch(() => {})
    refuseWhenLeft()
    // Saved before relinquishing, so if saving fails the profile is not relinquished while its
    // policy still says that it continues.
    await saveProfile(id, { policy: { continuation: false } })
    await quilfen.relinquishBrowserProfile(storage)
  }

  return (
    <div className="browser-profile-settings">
      <header>
        <button
          type="button"
          className="browser-profile-color"
          title={isDefault ? undefined : t('settings.browser.profiles.changeColor')}
          aria-label={t(`settings.browser.profiles.${isDefault ? 'profileLabel' : 'changeColorOf'}`, {
            name,
          })}
          disabled={isDefault}
          onClick={() => change({ color: colorAfter(profile.color) })}
        >
          <ProfileAvatar profile={profile} />
        </button>
        <span className="settings-row-copy">
          {isDefault ? name : <NameField name={name} onCommit={name => change({ name })} />}
          <small>
            {data
              ? t('settings.browser.profiles.siteData', {
                  count: data.cookieCount,
                  cache: formatByteSize(data.cacheBytes, activeLocale()),
                })
              : t('settings.browser.profiles.readingSiteData')}
          </small>
        </span>
        <button type="button" className="button" onClick={askToClear}>
          {t('settings.browser.profiles.clearData')}
        </button>
        {!isDefault && (
          <IconButton
            label={t('settings.browser.profiles.deleteNamed', { name })}
            title={t('settings.browser.profiles.deleteProfile')}
            onClick={askToDelete}
          >
            <Trash2 />
          </IconButton>
        )}
      </header>
      <SwitchRow
        id="browser.profile-network"
        description={t('settings.browser.profiles.networkDescription', { machine: machine.label })}
        value={policy.machineNetwork}
        onChange={machineNetwork => change({ policy: { machineNetwork } })}
      />
      <SwitchRow
        id="browser.profile-continuation"
        description={
          refusal ?? t('settings.browser.profiles.continuationDescription', { machine: machine.label })
        }
        value={policy.continuation}
        disabled={refusal !== undefined}
        onChange={changeContinuation}
      />
    </div>
  )
}

/**
 * Keeps a draft while the user types and commits it on leaving the field, so a profile is saved
 * once per edit and not once per key.
 */
function NameField({ name, onCommit }: { name: string; onCommit: (name: string) => void }) {
  const { t } = useTranslator()
  // Null means that nothing is being edited and the field follows the name prop. An emptied field
  // is the empty string, which counts as an edit and is shown as such.
  const [edited, setEdited] = useState<string | null>(null)
  const commit = () => {
    // Nothing is committed if there is no draft, if normalizing gives null, or if the result
    // equals the present name. In each case the field goes back to showing that name.
    const changed = edited === null ? null : normalizeBrowserProfileName(edited)
    setEdited(null)
    if (changed !== null && changed !== name) onCommit(changed)
  }
  const followKey = (press: KeyboardEvent<HTMLInputElement>) => {
    // Escape is taken over only while there is a draft, and then discards it; otherwise this
    // handler leaves the key alone.
    if (edited !== null) closeOnEscape(press, () => setEdited(null))
    // An Enter pressed while an input method is composing belongs to the composition and must not
    // end the editing.
    if (press.key !== 'Enter' || press.nativeEvent.isComposing) return
    // It would save the whole dialog.
    press.preventDefault()
    // Leaving the field triggers onBlur, so Enter and a click elsewhere share the one commit.
    press.currentTarget.blur()
  }

  return (
    <input
      type="text"
      aria-label={t('settings.browser.profiles.nameOf', { name })}
      maxLength={MAX_BROWSER_PROFILE_NAME}
      spellCheck={false}
      value={edited ?? name}
      onChange={({ target }) => setEdited(target.value)}
      onBlur={commit}
      onKeyDown={followKey}
    />
  )
}

/**
 * The update is computed from the profiles and default policy passed in at saving. With { policy:
 * { machineNetwork: true } } the stored continuation value survives, because the policies are
 * merged field by field; a plain spread of the change would replace the whole policy.
 */
function saveProfile(id: string, { policy, ...change }: ProfileChange): Promise<void> {
  return saveBrowserProfiles(({ profiles, defaultPolicy }) => {
    // The default profile has no entry in the list, so only its policy is stored; a name or colour
    // in the change is dropped.
    if (id === '') return { defaultPolicy: { ...defaultPolicy, ...policy } }
    const changed = profiles.map(profile =>
      profile.id === id ? { ...profile, ...change, policy: { ...profile.policy, ...policy } } : profile,
    )
    return { profiles: changed }
  })
}

/** Why the profile's sign-ins cannot be made to continue on other computers. */
function continuationRefusal({
  label,
  local,
  continuationUnavailable,
}: BrowserProfileMachine): string | undefined {
  // Without a stated reason, this computer may turn it on, while a remote machine still refuses,
  // as that has to be done at the machine itself.
  if (continuationUnavailable === null) {
    return local ? undefined : t('settings.browser.profiles.turnOnAtMachine', { machine: label })
  }
  // A stated reason counts for local and remote machines alike. Known kinds get a translated text,
  // some with the detail inserted; others show the message as it came.
  const reason = classifyContinuationUnavailable(continuationUnavailable)
  switch (reason.kind) {
    case 'no-keychain':
      return t('settings.browser.profiles.continuationNoKeychain')
    case 'keychain-unavailable':
      return t('settings.browser.profiles.continuationKeychainUnavailable', { detail: reason.detail })
    case 'keychain-store-failed':
      return t('settings.browser.profiles.continuationKeychainStoreFailed', { detail: reason.detail })
    case 'other':
      return reason.message
  }
}
