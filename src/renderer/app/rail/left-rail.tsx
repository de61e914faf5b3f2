/*
 * Lays out the left column from top to bottom: brand and navigation, the workspaces, then a
 * footer, with the resizer on its side. Most parts are components that get no data from here. What
 * the column reads itself is whether it is open, from the preferences, and the service's version
 * for the footer.
 */
import { PanelLeft, SquareTerminal } from 'lucide-react'
import { AgentManagementButton } from '../../features/agents/management/agent-management-button'
import { NotificationButton } from '../../features/notifications/notification-button'
import { SettingsButton } from '../../features/settings/settings-button'
import { WorkflowsButton } from '../../features/workflows/workflows-button'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { ProductMark } from '../../kit/look/product-mark'
import { changePreferences } from '../../model/preferences/change-preferences'
import { useShell } from '../../model/state/shell-store'
import { SidebarResizer } from '../window/sidebar-resizer'
import { ServerSwitcher } from './server-switcher'
import { WorkspaceNavigation } from './workspace-navigation'
import './left-rail.css'

/** The window's left column: where the user is, and where else there is something to do. */
export function LeftRail() {
  const { t } = useTranslator()
  const isOpen = useShell(({ preferences }) => preferences.leftSidebarOpen)
  // Closed, the whole column is unmounted, its resizer included. Nothing in here can open it
  // again, so that has to be done from elsewhere through the same preference.
  if (!isOpen) return null

  // The close button changes the preference instead of any local state, so the column disappears
  // through the store.
  return (
    <aside className="left-rail" aria-label={t('app.sidebar.left')}>
      <div className="left-rail-top">
        <div className="rail-drag-region" />
        <div className="rail-brand">
          <ProductMark size={16} />
          <span>Quillfen</span>
          <IconButton
            className="rail-close-button"
            label={t('app.sidebar.closeLeft')}
            onClick={() => changePreferences({ leftSidebarOpen: false })}
          >
            <PanelLeft />
          </IconButton>
        </div>
        <nav className="rail-nav" aria-label={t('app.sidebar.navigation')}>
          <ServerSwitcher />
          <button type="button" className="row rail-nav-item" onClick={openTemporaryTerminal}>
            <SquareTerminal />
            <span>{t('app.sidebar.newTerminal')}</span>
          </button>
          <WorkflowsButton />
        </nav>
      </div>
      <WorkspaceNavigation />
      <RailFooter />
      <SidebarResizer side="left" />
    </aside>
  )
}

/**
 * Apart from `LeftRail`, so that a change of the version redraws only the footer.
 */
function RailFooter() {
  // Undefined until the service has identified itself.
  const version = useShell(({ serviceIdentity }) => serviceIdentity?.serviceVersion)

  // A version `1.4.0` reads `v1.4.0`. Without one the span stays, but empty, so the footer keeps
  // its two children and no lone `v` appears.
  return (
    <div className="rail-footer">
      <span className="service-identity">{version && `v${version}`}</span>
      <div className="rail-footer-actions">
        <NotificationButton />
        <AgentManagementButton />
        <SettingsButton />
      </div>
    </div>
  )
}
