import type { ReactNode } from 'react'
import { ConnectionOverlay } from '../../features/machines/connection-overlay'
import { AboveDialogs } from '../../kit/dialogs/above-dialogs'
import { classNames } from '../../kit/look/class-names'
import { useShell } from '../../model/state/shell-store'
import { LeftRail } from '../rail/left-rail'
import { WorkbenchCanvas } from '../workbench/workbench-canvas'
import { EmptyWorkbench } from './empty-workbench'
import { shownSidebars } from './sidebars'
import { SystemToastStack } from './system-toast-stack'
import { WindowDialogs } from './window-dialogs'
import { WindowMenus } from './window-menus'
import { WorkbenchHeader } from './workbench-header'
import './main-window.css'

/** The window's columns, and the dialogs that may cover them. */
export function MainWindow() {
  return (
    <>
      <Columns>
        <LeftRail />
        <main className="workbench">
          {/* It moves the window wherever no later element takes the pointer. */}
          <ConnectionOverlay />
          <WorkbenchHeader />
          <WorkbenchCanvas>
            <EmptyWorkbench />
          </WorkbenchCanvas>
          <footer className="git-status-bar" />
        </main>
      </Columns>
      <WindowMenus />
      <WindowDialogs />
      <AboveDialogs>
        <SystemToastStack />
      </AboveDialogs>
    </>
  )
}

/** Apart from what stands in them, so that a sidebar's edge can be dragged without drawing all of that anew. */
function Columns({ children }: { children: ReactNode }) {
  const isCovered = useShell(({ launchPhase }) => launchPhase !== 'hidden')
  const isRailOpen = useShell(({ preferences }) => preferences.leftSidebarOpen)
  const railWidth = useShell(state => shownSidebars(state).left.width)

  return (
    <div
      className={classNames('app-shell file-sidebar-closed', { 'left-rail-closed': !isRailOpen })}
      style={{ '--left-rail-width': `${railWidth}px` }}
      inert={isCovered}
    >
      {children}
    </div>
  )
}
