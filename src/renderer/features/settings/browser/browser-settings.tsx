/*
 * Renders the browser tab of the settings from three sources: preferences edited through
 * usePreference, which wait for the dialog's Save; the profiles of the connected machine; and the
 * browsing history, fetched into local state. The two clear buttons act at once and share one
 * routine, clear, which can first wipe profile data, then wipes the history and reads it back.
 * Both buttons are disabled while it runs. A finished run also changes the key of the profiles
 * section, so that it is built anew.
 */
import { ChevronRight, Globe } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { BrowserHistoryEntry } from '../../../../domain/browser/browser-view'
import { normalizeBrowserHomepage } from '../../../../domain/preferences/browser-homepage'
import { parseWebAddress } from '../../../../domain/web-address'
import { IS_MAC } from '../../../kit/keys/is-mac'
import { formatDateTime } from '../../../kit/localization/format-date-time'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AddressText } from '../../../kit/look/address-text'
import { useShell } from '../../../model/state/shell-store'
import { agentLinkDestinationOptions } from '../../browser/agent-link-destinations'
import { usePreference } from '../edit-preferences'
import { ChoiceField, InputField } from '../rows/setting-fields'
import { ButtonRow } from '../rows/setting-rows'
import { showSettingsFailure } from '../settings-store'
import { BrowserCredentialsSettings } from './browser-credentials-settings'
import { BrowserProfilesSettings } from './browser-profiles-settings'
import { type BrowserProfileMachine, useBrowserProfileMachine } from './profile-machine'
import './browser-settings.css'

/**
 * Limits the rows that are drawn, not the count beside the heading: with 250 entries the summary
 * says 250 and the first 100 are listed.
 */
const SHOWN_ENTRIES = 100

export function BrowserSettings() {
  const { t } = useTranslator()
  const isSetUp = useShell(({ preferences }) => preferences.browserSetupCompleted)
  // Null when there is no connected service. The button that clears everything is disabled then,
  // which is what lets its action assert that machine is present.
  const machine = useBrowserProfileMachine()
  const [history, setHistory] = useState<readonly BrowserHistoryEntry[]>([])
  const [isClearing, setClearing] = useState(false)
  /** Counts how often site data was cleared, after which the profiles look at it anew. */
  const [clearings, setClearings] = useState(0)

  // Runs once, on mounting. Until the answer comes, and after a failure, the list is empty, which
  // also keeps the button for clearing the history disabled.
  useEffect(() => {
    quilfen.listBrowserHistory().then(setHistory, showSettingsFailure)
  }, [])

  // Whatever clearFirst does comes before the history is wiped, so if it fails, the history is
  // left alone. The list is read back afterwards instead of being assumed empty.
  const clear = async (clearFirst?: () => Promise<void>) => {
    setClearing(true)
    try {
      await clearFirst?.()
      await quilfen.clearBrowserHistory()
      setHistory(await quilfen.listBrowserHistory())
      // Reached only if every step before it succeeded. Going from 0 to 1 changes the key of
      // BrowserProfilesSettings, so React drops the old instance along with its state.
      setClearings(clearings + 1)
    } finally {
      // A failure is not caught here but passes on to the ButtonRow that called, which shows it.
      // The flag must be reset in that case too, or both buttons would stay disabled.
      setClearing(false)
    }
  }

  return (
    <>
      {!isSetUp && (
        <p className="browser-settings-note">
          {t(`settings.browser.${IS_MAC ? 'setupIntro' : 'setupIntroWithoutImport'}`)}
        </p>
      )}
      <ChoiceField
        id="browser.agent-links"
        options={agentLinkDestinationOptions()}
        hint={t('browser.agentLinks.hint')}
        {...usePreference('agentLinkDestination')}
      />
      <HomepageField />
      <BrowserProfilesSettings key={clearings} machine={machine} />
      <BrowserCredentialsSettings />
      <ButtonRow
        id="browser.history"
        description={t('settings.browser.historyDescription')}
        button={t('settings.browser.clearHistory')}
        question={t('settings.browser.confirmClearHistory')}
        disabled={isClearing || history.length === 0}
        action={() => clear()}
      />
      <HistoryList entries={history} />
      <ButtonRow
        id="browser.clear-data"
        description={t('settings.browser.clearDataDescription')}
        button={t('settings.browser.clearAll')}
        question={t('settings.browser.confirmClearAll', { machine: machine?.label ?? '' })}
        disabled={isClearing || machine === null}
        action={() => clear(() => clearAllProfiles(machine!))}
      />
      <p className="browser-settings-note">
        <strong>{t('settings.browser.securityTitle')}</strong> {t('settings.browser.securityDescription')}
      </p>
    </>
  )
}

/** What cannot be an address stays as it was typed, until saving says why. */
function HomepageField() {
  const { t } = useTranslator()
  const { value, onChange } = usePreference('browserHomepage')
  // Runs when the field loses focus, not on every key, because rewriting a half-typed address
  // would get in the way of typing. The tidied address is still only an edit, stored by Save.
  const tidy = () => {
    try {
      onChange(normalizeBrowserHomepage(value, t))
    } catch {
      // The user may still be on the way to an address.
    }
  }

  return (
    <InputField
      id="browser.homepage"
      type="text"
      maxLength={2048}
      placeholder={t('settings.browser.homepagePlaceholder')}
      hint={t('settings.browser.homepageHint')}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      onBlur={tidy}
    />
  )
}

/**
 * An entry without a title is named by the host of its address, and by a general label if the
 * address cannot be parsed. The list is closed at first, as a details element is by default.
 */
function HistoryList({ entries }: { entries: readonly BrowserHistoryEntry[] }) {
  const { t } = useTranslator()

  return (
    <details className="browser-disclosure browser-history">
      <summary className="row">
        <ChevronRight />
        {t('settings.browser.historyList')} <small>{entries.length}</small>
      </summary>
      {entries.slice(0, SHOWN_ENTRIES).map(({ url, title, visitedAt }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same page may be there twice within a moment
        <div key={index} className="row" title={url}>
          <Globe />
          <span>{title || parseWebAddress(url)?.hostname || t('app.labels.browser')}</span>
          <small>
            <AddressText value={url} />
          </small>
          <time dateTime={new Date(visitedAt).toISOString()}>{formatDateTime(new Date(visitedAt))}</time>
        </div>
      ))}
      {entries.length === 0 && <p className="empty-note">{t('settings.browser.noHistory')}</p>}
    </details>
  )
}

/**
 * Null stands for the default profile, which goes first: with profiles a and b the order is null,
 * a, b. Each call is awaited before the next, so the first failure ends the loop and the profiles
 * after it keep their data.
 */
async function clearAllProfiles({ serviceId, local, profiles }: BrowserProfileMachine): Promise<void> {
  for (const browserProfileId of [null, ...profiles.profiles.map(({ id }) => id)]) {
    await quilfen.clearBrowserData({ serviceId, browserProfileId, local }, 'all')
  }
}
