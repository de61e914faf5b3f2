/*
 * Puts together what concerns connections: the devices that reached the service, the saved servers
 * and the Apple sync. The sections share no local state: the servers come from the shell store,
 * while the sync row asks for its status itself. Editing a server happens in another dialog, which
 * takes the place of this one.
 */
import { useEffect, useState } from 'react'
import type { CloudSyncStatus } from '../../../../domain/machines/cloud-sync'
import { type ConnectionProfile, sshAddress } from '../../../../domain/machines/connection-profile'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useShell } from '../../../model/state/shell-store'
import { openServerSettings } from '../../machines/server-actions'
import { ButtonRow, RowCopy, SettingsHeading } from '../rows/setting-rows'
import { closeSettings, showSettingsFailure } from '../settings-store'
import { DeviceAccess } from './device-access'

export function ConnectionSettings() {
  return (
    <>
      <DeviceAccess />
      <SavedServers />
      <AppleSyncRow />
    </>
  )
}

function SavedServers() {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)
  const edit = async (profile: ConnectionProfile) => {
    // The settings close only when openServerSettings resolves to something truthy; otherwise they
    // stay open with their edits.
    if (await openServerSettings(profile)) closeSettings()
  }

  return (
    <>
      <SettingsHeading
        id="connections.saved-servers"
        title={t('settings.rows.connections.saved-servers.label')}
        description={t('settings.connections.savedServersDescription')}
      />
      {profiles.map(profile => (
        <div key={profile.connectionId} className="settings-row">
          <RowCopy label={profile.displayName} description={sshAddress(profile)} />
          <button type="button" className="button" onClick={() => edit(profile)}>
            {t('settings.connections.serverSettings')}
          </button>
        </div>
      ))}
      {profiles.length === 0 && (
        <p className="settings-row empty-note">{t('settings.connections.noServers')}</p>
      )}
    </>
  )
}

function AppleSyncRow() {
  const { t } = useTranslator()
  const [status, setStatus] = useState<CloudSyncStatus>()
  // The empty dependency list asks for the status once for each mount. Until an answer is there,
  // the row shows the checking text and its button is disabled.
  useEffect(() => {
    quilfen.getAppleSyncStatus().then(setStatus, showSettingsFailure)
  }, [])
  // While status is undefined this already holds the text for a missing helper. That is why the
  // description below tests status first and shows the checking text instead.
  const account = status?.available ? status.accountStatus : t('settings.connections.syncHelperMissing')

  return (
    <ButtonRow
      id="connections.apple-sync"
      description={status ? account : t('settings.connections.checking')}
      button={t('settings.connections.syncNow')}
      busyButton={t('settings.connections.syncing')}
      disabled={!status?.available}
      action={() => quilfen.syncConnectionProfiles()}
    />
  )
}
