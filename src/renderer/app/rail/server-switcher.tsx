import { ChevronDown, Laptop, Plus, Server } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { guides } from '../../features/guides/guides-store'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import { type MachineChoice, machineChoices } from '../../features/machines/machine-choices'
import { machineStatusText } from '../../features/machines/machine-status-text'
import { openNewServer } from '../../features/machines/server-actions'
import { ServerMenuButton } from '../../features/machines/server-menu-button'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { moveInMenu } from '../../kit/popups/move-in-menu'
import { LOCAL_MACHINE_ID, machineId, machineName } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import '../../features/machines/machine-row.css'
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
  const menu = useRef<HTMLDivElement>(null)
  // A press elsewhere would close an automatic one.
  const isHeldOpen = guides.use(({ stepId }) => stepId === 'server')

  useEffect(() => {
    if (!isHeldOpen) return
    const element = menu.current!
    const source = document.querySelector<HTMLElement>(`[popovertarget="${MENU_ID}"]`)!
    element.showPopover({ source })
    return () => element.hidePopover()
  }, [isHeldOpen])

  return (
    <div
      ref={menu}
      id={MENU_ID}
      popover={isHeldOpen ? 'manual' : 'auto'}
      className="menu server-switcher-menu"
      data-guide="server-menu"
      role="menu"
      aria-label={t('app.sidebar.switchServer')}
      tabIndex={-1}
      onToggle={({ newState, target, currentTarget }) =>
        newState === 'open' && target === currentTarget && currentTarget.focus()
      }
      onKeyDown={moveInMenu}
    >
      {machineChoices(profiles).map(machine => {
        const profile = profiles.find(({ connectionId }) => connectionId === machine.id)
        if (!profile) return <MachineRow key={machine.id} {...machine} />
        return (
          <div key={machine.id} className="machine-profile-row">
            <MachineRow {...machine} />
            <ServerMenuButton profile={profile} onOpen={() => openMachine(machine.id)} />
          </div>
        )
      })}
      <button
        type="button"
        className="row add-server-row"
        role="menuitem"
        popoverTarget={MENU_ID}
        popoverTargetAction="hide"
        onClick={openNewServer}
      >
        <Plus />
        {t('app.sidebar.addServer')}
      </button>
    </div>
  )
}

function openMachine(id: string): void {
  document.getElementById(MENU_ID)?.hidePopover()
  void connectToSavedMachine(id)
}

function MachineRow({ id, name, detail }: MachineChoice) {
  const isLocal = id === LOCAL_MACHINE_ID
  const isShown = useShell(state => machineId(state) === id)
  const dot = useShell(({ connectionState, switchingConnectionId }) => {
    if (id === switchingConnectionId) return 'connecting'
    return isShown ? connectionState : ''
  })
  const status = useShell(({ connectionState, snapshot }) =>
    isLocal && isShown ? machineStatusText(connectionState, snapshot) : detail,
  )

  return (
    <button
      type="button"
      className={classNames('machine-row', { 'is-selected': isShown })}
      role="menuitem"
      onClick={() => openMachine(id)}
    >
      {isLocal ? <Laptop /> : <Server />}
      <span className="machine-copy">
        <strong>{name}</strong>
        <small title={status}>{status}</small>
      </span>
      <i className={`connection-dot ${dot}`} />
    </button>
  )
}
