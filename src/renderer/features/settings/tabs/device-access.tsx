/*
 * Lists the connection attempts that the connected service reports, and keeps the list fresh by
 * polling for as long as the component is mounted. The shell store's snapshot gives the first
 * list, and later ones replace it whole. Each attempt is then put into words by small helpers,
 * which supply a fallback text where a name, version, time or id is missing.
 */
import { useEffect, useState } from 'react'
import type { ConnectionAttempt, ServiceSnapshot } from '../../../../domain/workspaces/snapshot'
import { t } from '../../../../locales/i18n'
import { formatDateTime } from '../../../kit/localization/format-date-time'
import { useTranslator } from '../../../kit/localization/use-translator'
import { poll } from '../../../kit/timing/poll'
import { connectedServiceId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { SettingsHeading } from '../rows/setting-rows'
import { showSettingsFailure } from '../settings-store'
import './device-access.css'

/** The service sends no event when a device comes or goes. */
const POLL_MS = 2000

/** The devices that have used the connected service, or have tried to. */
export function DeviceAccess() {
  const { t } = useTranslator()
  const serviceId = useShell(connectedServiceId)
  // The selector hook runs at every render, but useState takes only its first result. That seed
  // lets the list show before the first poll answers; from then on the polled snapshots alone
  // change it.
  const [attempts, setAttempts] = useState(useShell(({ snapshot }) => snapshot?.connectionAttempts) ?? [])
  useEffect(() => {
    const keep = (snapshot: ServiceSnapshot) => setAttempts(snapshot.connectionAttempts)
    // What poll returns goes back to React as the cleanup, run when the service changes or the
    // component unmounts. Without a service nothing is polled.
    return serviceId ? poll(POLL_MS, () => quilfen.getSnapshot(), keep, showSettingsFailure) : undefined
  }, [serviceId])

  return (
    <>
      <SettingsHeading
        id="connections.device-access"
        title={t('settings.rows.connections.device-access.label')}
        description={t('settings.connections.deviceAccessDescription')}
      />
      {attempts.map(attempt => (
        <Attempt key={attempt.id} {...attempt} />
      ))}
      {attempts.length === 0 && (
        <p className="settings-row empty-note">{t('settings.connections.noAttempts')}</p>
      )}
    </>
  )
}

function Attempt(attempt: ConnectionAttempt) {
  const { t } = useTranslator()
  const { deviceName, deviceId, clientVersion, attemptedAtUnixMs, active, accepted } = attempt
  // Active is tested before accepted, and outcomeOf keeps the same order, so that dot and words
  // agree: an accepted device that is no longer active is 'disconnected', and one that is neither
  // is 'failed'.
  const dot = active ? 'connected' : accepted ? 'disconnected' : 'failed'

  return (
    <div className="settings-row device-attempt">
      <i className={`connection-dot ${dot}`} />
      <span className="settings-row-copy">
        {deviceName || t('settings.connections.unknownDevice')}
        <small>
          {clientVersion || t('settings.connections.unknownClient')} ·{' '}
          {formatConnectionTime(attemptedAtUnixMs)}
        </small>
      </span>
      <small>
        {outcomeOf(attempt)} · {t('settings.connections.deviceId', { id: shortConnectionId(deviceId) })}
      </small>
    </div>
  )
}

function outcomeOf({ active, accepted, rejectionReason }: ConnectionAttempt): string {
  if (active) return t('settings.connections.connectedNow')
  if (accepted) return t('settings.connections.disconnected')
  return t('settings.connections.rejected', {
    reason: rejectionReason || t('settings.connections.incompatibleClient'),
  })
}

function formatConnectionTime(unixMs: string): string {
  // The time arrives as a string of milliseconds. An empty string becomes 0 and unreadable text
  // becomes NaN; neither is greater than 0, so both end as the unknown time.
  const time = new Date(Number(unixMs))
  return time.getTime() > 0 ? formatDateTime(time) : t('settings.connections.unknownTime')
}

function shortConnectionId(id: string): string {
  if (!id) return t('settings.connections.unknownId')
  // Up to 12 characters are shown whole. A longer id keeps its first 8 and last 4, so
  // 'abcdefgh12345' becomes 'abcdefgh…2345'.
  return id.length <= 12 ? id : `${id.slice(0, 8)}…${id.slice(-4)}`
}
