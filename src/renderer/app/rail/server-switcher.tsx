import { ChevronDown, Laptop, Server } from 'lucide-react'
import type { ReactNode } from 'react'
import { sshAddress } from '../../../domain/machines/connection-profile'
import { useTranslator } from '../../localization/use-translator'
import { connectToServer, connectToThisMac } from '../machines/connect-machine'
import { machineStatusText } from '../machines/machine-status-text'
import { machineName } from '../state/selectors'
import { useShell } from '../state/shell-store'
import './server-switcher.css'

const MENU_ID = 'rail-servers'

/** The shown machine, with a menu of all that the window can show. */
export function ServerSwitcher() {
  const { t } = useTranslator()
  const name = useShell(machineName)
  const isLocal = useShell(({ activeConnectionId }) => activeConnectionId === null)
  const dot = useShell(({ connectionState, switchingConnectionId }) =>
    switchingConnectionId === null ? connectionState : 'connecting',
  )

  return (
    <div className="server-switcher">
      <button
        type="button"
        className="row rail-nav-item server-switcher-trigger"
        data-guide="server"
        title={t('app.sidebar.switchServer')}
        aria-haspopup="menu"
        popoverTarget={MENU_ID}
      >
        {isLocal ? <Laptop /> : <Server />}
        <span>{name}</span>
        <i className={`connection-dot ${dot}`} />
        <ChevronDown />
      </button>
      <ServerMenu />
    </div>
  )
}

function ServerMenu() {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)
  const localStatus = useShell(({ activeConnectionId, connectionState, snapshot }) =>
    activeConnectionId === null
      ? machineStatusText(connectionState, snapshot)
      : t('app.machine.localService'),
  )

  return (
    <div
      id={MENU_ID}
      popover="auto"
      className="menu server-switcher-menu"
      data-guide="server-menu"
      role="menu"
    >
      <MachineRow
        connectionId={null}
        icon={<Laptop />}
        name={t('common.labels.thisMac')}
        detail={localStatus}
        onSelect={() => connectToThisMac()}
      />
      {profiles.map(profile => (
        <MachineRow
          key={profile.connectionId}
          connectionId={profile.connectionId}
          icon={<Server />}
          name={profile.displayName}
          detail={sshAddress(profile)}
          onSelect={() => connectToServer(profile)}
        />
      ))}
    </div>
  )
}

interface MachineRowProps {
  /** Null for this computer. */
  connectionId: string | null
  icon: ReactNode
  name: string
  detail: string
  onSelect: () => void
}

function MachineRow({ connectionId, icon, name, detail, onSelect }: MachineRowProps) {
  const isShown = useShell(({ activeConnectionId }) => activeConnectionId === connectionId)
  const dot = useShell(({ connectionState, switchingConnectionId }) => {
    if (connectionId !== null && connectionId === switchingConnectionId) return 'connecting'
    return isShown ? connectionState : ''
  })

  return (
    <button
      type="button"
      className={isShown ? 'machine-row is-selected' : 'machine-row'}
      role="menuitem"
      popoverTarget={MENU_ID}
      popoverTargetAction="hide"
      onClick={onSelect}
    >
      {icon}
      <span className="machine-copy">
        <strong>{name}</strong>
        <small>{detail}</small>
      </span>
      <i className={`connection-dot ${dot}`} />
    </button>
  )
}
