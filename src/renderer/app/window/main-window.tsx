/*
 * Lays out the whole window inside one error boundary. The left rail, the workbench and the right
 * sidebar stand in `Columns`, which sets their widths from the shell's state and makes them inert
 * during the launch. Menus, dialogs and toasts are siblings of the columns, so they stay usable
 * while the columns are inert.
 */
import type { ReactNode } from 'react'
import { SpokenAgentNews } from '../../features/agents/agent-news'
import { ConnectionOverlay } from '../../features/machines/connection-overlay'
import {
  NotificationHistory,
  NotificationToastIslands,
} from '../../features/notifications/notification-popups'
import { TranscriptionOverlay } from '../../features/voice/transcription-overlay'
import { AboveDialogs } from '../../kit/dialogs/above-dialogs'
import { classNames } from '../../kit/look/class-names'
import { useShell } from '../../model/state/shell-store'
import { LeftRail } from '../rail/left-rail'
import { WorkbenchCanvas } from '../workbench/workbench-canvas'
import { EmptyWorkbench } from './empty-workbench'
import { RightSidebar } from './right-sidebar'
import { shownSidebars } from './sidebars'
import { StatusBar } from './status-bar'
import { SystemToastStack } from './system-toast-stack'
import { WindowDialogs } from './window-dialogs'
import { WindowBoundary } from './window-failure'
import { WindowMenus } from './window-menus'
import { WorkbenchHeader } from './workbench-header'
import './main-window.css'

/** The window's columns, and the dialogs that may cover them. */
export function MainWindow() {
  // The order of the elements matters: what comes later in the document is drawn over what comes
  // before where nothing else sets the stacking. The boundary encloses the dialogs and toasts too,
  // so a failure while drawing any of them replaces the whole window with the failure card.
  return (
    <WindowBoundary>
      <Columns>
        <LeftRail />
        <main className="workbench">
          {/* It moves the window wherever no later element takes the pointer. */}
          <ConnectionOverlay />
          <WorkbenchHeader />
          <WorkbenchCanvas>
            <EmptyWorkbench />
          </WorkbenchCanvas>
          <StatusBar />
        </main>
        <RightSidebar />
      </Columns>
      <NotificationHistory />
      <WindowMenus />
      <WindowDialogs />
      <AboveDialogs>
        <SpokenAgentNews />
        <NotificationToastIslands />
        <SystemToastStack />
        <TranscriptionOverlay />
      </AboveDialogs>
    </WindowBoundary>
  )
}

/** Apart from what stands in them, so that a sidebar's edge can be dragged without drawing all of that anew. */
function Columns({ children }: { children: ReactNode }) {
  // Any phase other than 'hidden' makes the columns inert, which keeps the pointer, the keyboard
  // focus and screen readers out of them.
  const isCovered = useShell(({ launchPhase }) => launchPhase !== 'hidden')
  const isRailOpen = useShell(({ preferences }) => preferences.leftSidebarOpen)
  // The selector returns the number, not the object around it. `shownSidebars` builds new objects
  // on each call, so selecting one of those would look like a change after every update of the
  // state.
  const railWidth = useShell(state => shownSidebars(state).left.width)
  const areFilesOpen = useShell(({ preferences }) => preferences.fileSidebarOpen)
  const filesWidth = useShell(state => shownSidebars(state).files.width)

  // The widths go out as CSS variables on this one element. A drag draws only this component
  // again: `children` are the same elements that `MainWindow` made, so React skips them.
  return (
    <div
      className={classNames('app-shell', {
        'left-rail-closed': !isRailOpen,
        'file-sidebar-closed': !areFilesOpen,
      })}
      style={{ '--left-rail-width': `${railWidth}px`, '--file-sidebar-width': `${filesWidth}px` }}
      inert={isCovered}
    >
      {children}
    </div>
  )
}
