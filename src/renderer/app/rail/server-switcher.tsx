/*
 * Renders a button that names the shown machine, and the menu it opens, with one row per machine
 * choice and a last row for adding a server. The menu can appear in two ways: inside a PopupLayer
 * after a click, or by itself as a manual popover while the guide stands at its server step. What
 * is known of the connections comes from the shell store, and the component itself holds only
 * whether the menu is open. Picking a row closes the menu first and then starts the connection
 * without waiting for it.
 */
import { ChevronDown, Laptop, Plus, Server } from 'lucide-react'
import { useLayoutEffect, useState } from 'react'
import { guides } from '../../features/guides/guides-store'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import { type MachineChoice, machineChoices } from '../../features/machines/machine-choices'
import { machineStatusText } from '../../features/machines/machine-status-text'
import { openNewServer } from '../../features/machines/server-actions'
import { ServerMenuButton } from '../../features/machines/server-menu-button'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { moveInMenu } from '../../kit/popups/move-in-menu'
import { PopupLayer } from '../../kit/popups/popup-layer'
import { LOCAL_MACHINE_ID, machineId } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { useMachineName } from '../../model/state/use-machine-name'
import '../../features/machines/machine-row.css'
import './server-switcher.css'

/** The shown machine, with a menu of all that the window can show. */
export function ServerSwitcher() {
  const { t } = useTranslator()
  const name = useMachineName()
  const isLocal = useShell(({ activeConnectionId }) => activeConnectionId === null)
  // A switch under way hides the state of the connection: while switchingConnectionId is set, the
  // dot reads 'connecting', even if connectionState still says 'connected'.
  const dot = useShell(({ connectionState, switchingConnectionId }) =>
    switchingConnectionId === null ? connectionState : 'connecting',
  )
  const [isOpen, setOpen] = useState(false)
  // The tour shows the menu, and keeps the keyboard.
  const isInTour = guides.use(({ stepId }) => stepId === 'server')
  // Both forms of the menu get this. The one in the tour hangs on the step and not on isOpen, so
  // there the call leaves the menu standing until the step changes.
  const close = () => setOpen(false)

  return (
    <div className="server-switcher">
      <button
        type="button"
        className="row rail-nav-item server-switcher-trigger"
        data-guide="server"
        title={t('app.sidebar.switchServer')}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
      >
        {isLocal ? <Laptop /> : <Server />}
        <span>{name}</span>
        <i className={`connection-dot ${dot}`} />
        <ChevronDown />
      </button>
      {isInTour && <ServerMenu popover="manual" onClose={close} />}
      {isOpen && (
        <PopupLayer label={t('app.sidebar.switchServer')} className="server-switcher-layer" onClose={close}>
          <ServerMenu onClose={close} />
        </PopupLayer>
      )}
    </div>
  )
}

function ServerMenu({ popover, onClose }: { popover?: 'manual'; onClose: () => void }) {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)
  const menu = useInitialFocus<HTMLDivElement>()
  const openMachine = (id: string) => {
    onClose()
    void connectToSavedMachine(id)
  }

  // An element with the popover attribute stays hidden until showPopover runs, and a layout effect
  // does that before the browser paints. On an element without the attribute the call would throw,
  // hence the check.
  useLayoutEffect(() => {
    if (popover) menu.current!.showPopover()
  }, [popover, menu])

  return (
    <div
      ref={menu}
      popover={popover}
      className="menu server-switcher-menu"
      data-guide="server-menu"
      role="menu"
      aria-label={t('app.sidebar.switchServer')}
      tabIndex={-1}
      onKeyDown={moveInMenu}
    >
      {machineChoices(profiles).map(machine => {
        // Choices and profiles meet by id. A choice without a saved profile gets the bare row,
        // with no menu button beside it.
        const profile = profiles.find(({ connectionId }) => connectionId === machine.id)
        // The key counts only when the row is returned by itself. With a profile, the div around
        // it is the list item and needs its own.
        const row = <MachineRow key={machine.id} {...machine} onOpen={() => openMachine(machine.id)} />
        if (!profile) return row
        return (
          <div key={machine.id} className="machine-profile-row">
            {row}
            <ServerMenuButton profile={profile} onOpen={() => openMachine(machine.id)} />
          </div>
        )
      })}
      <button
        type="button"
        className="row add-server-row"
        role="menuitem"
        onClick={() => {
          onClose()
          openNewServer()
        }}
      >
        <Plus />
        {t('app.sidebar.addServer')}
      </button>
    </div>
  )
}

function MachineRow({ id, name, detail, onOpen }: MachineChoice & { onOpen: () => void }) {
  const isLocal = id === LOCAL_MACHINE_ID
  const isShown = useShell(state => machineId(state) === id)
  // The switch is tested first, so its target reads 'connecting' before it has become the shown
  // machine. The state in the store belongs to the shown machine, which is why no other row may
  // display it.
  const dot = useShell(({ connectionState, switchingConnectionId }) => {
    if (id === switchingConnectionId) return 'connecting'
    return isShown ? connectionState : ''
  })
  // Only the local machine, and only while it is shown, gets a text made from the live state. Any
  // other row keeps the detail that came with its choice, a shown remote machine included.
  const status = useShell(({ connectionState, snapshot }) =>
    isLocal && isShown ? machineStatusText(connectionState, snapshot) : detail,
  )

  return (
    <button
      type="button"
      className={classNames('machine-row', { 'is-selected': isShown })}
      role="menuitem"
      onClick={onOpen}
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
