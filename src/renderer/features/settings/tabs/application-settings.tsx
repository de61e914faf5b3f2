/*
 * Offers the actions that concern the application as a whole, along with the consent to usage
 * data. Most rows hand a function to ButtonRow, which runs it on demand, while the consent row has
 * its own store and saves as soon as it is switched. Two of the rows appear only where
 * isSettingOffered says so. The guides close the settings before they start.
 */
import { useState } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { showToast } from '../../../model/toasts/show-toast'
import { firstRun } from '../../first-run/first-run-store'
import { setTelemetryConsent } from '../../first-run/usage-data'
import { startBrowserGuide, startProductGuide } from '../../guides/run-guide'
import { isSettingOffered } from '../offered-settings'
import { ButtonRow, SwitchRow } from '../rows/setting-rows'
import { closeSettings, showSettingsFailure } from '../settings-store'

export function ApplicationSettings() {
  const { t } = useTranslator()
  // The toast waits for the clearing to succeed. A rejection skips it and leaves through the
  // promise that the action returns.
  const clearFileCache = async () => {
    await quilfen.clearOpenedFileCache()
    showToast({ tone: 'success', title: t('settings.application.fileCacheCleared') })
  }

  return (
    <>
      <UsageDataRow />
      {isSettingOffered('application.file-access') && (
        <ButtonRow
          id="application.file-access"
          description={t('settings.application.fileAccessDescription')}
          button={t('settings.application.setUpAccess')}
          action={() => quilfen.openLocalAppDataAccessSettings()}
        />
      )}
      <ButtonRow
        id="application.file-cache"
        description={t('settings.application.fileCacheDescription')}
        button={t('settings.application.clearCache')}
        action={clearFileCache}
      />
      {isSettingOffered('application.updates') && (
        <ButtonRow
          id="application.updates"
          description={t('settings.application.updatesDescription')}
          button={t('settings.application.checkForUpdates')}
          busyButton={t('settings.application.checking')}
          action={() => quilfen.checkForApplicationUpdates()}
        />
      )}
      <ButtonRow
        id="application.product-guide"
        description={t('settings.application.productGuideDescription')}
        button={t('settings.application.showGuide')}
        action={() => showGuide(startProductGuide)}
      />
      <ButtonRow
        id="application.browser-guide"
        description={t('settings.application.browserGuideDescription')}
        button={t('settings.application.showGuide')}
        action={() => showGuide(startBrowserGuide)}
      />
      <ButtonRow
        id="application.terminate"
        description={t('settings.application.terminateDescription')}
        button={t('settings.application.terminateAndQuit')}
        busyButton={t('settings.application.terminating')}
        question={t('settings.application.confirmTerminate')}
        action={() => quilfen.terminateLocalBackendAndQuit()}
      />
    </>
  )
}

/** Counts at once, and not from Save on. */
function UsageDataRow() {
  const { t } = useTranslator()
  // Undefined until the store holds a status. The switch then shows as off and is disabled, since
  // both the consent and the configured flag are read through optional access.
  const status = firstRun.use(({ telemetryStatus }) => telemetryStatus)
  const [isSaving, setSaving] = useState(false)
  // The failure is caught before the last line, so the switch is released after a failed save as
  // well. The switch shows the consent held in the store and not the one just clicked, so it moves
  // only when the store does.
  const change = async (isGranted: boolean) => {
    setSaving(true)
    await setTelemetryConsent(isGranted).catch(showSettingsFailure)
    setSaving(false)
  }

  return (
    <SwitchRow
      id="application.usage-data"
      name={t('settings.application.usageDataToggle')}
      description={t('settings.application.usageDataDescription')}
      value={status?.consent === 'granted'}
      disabled={!status?.configured || isSaving}
      onChange={change}
    />
  )
}

/**
 * Closing comes first, so that the guide does not start with the dialog still open. It also resets
 * the settings store, and edits that were not saved are gone by the time start runs.
 */
function showGuide(start: () => void): void {
  closeSettings()
  start()
}
