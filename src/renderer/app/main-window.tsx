/*
 * Places the connection overlay inside the `main` area and four dialogs beside it. It keeps no
 * state and passes no props, so whether a dialog shows is decided in the dialog itself.
 */
import { ConnectionOverlay } from './connection/connection-overlay'
import { FailedSwitchDialog } from './connection/failed-switch-dialog'
import { ServiceUpdateConsent } from './connection/service-update-consent'
import { ServiceUpdateProgress } from './connection/service-update-progress'
import { FirstRunDialog } from './startup/first-run-dialog'
import './main-window.css'

/** The window's areas, and the dialogs that may cover them. */
export function MainWindow() {
  return (
    <>
      <main className="workbench">
        <ConnectionOverlay />
      </main>
      <FirstRunDialog />
      <FailedSwitchDialog />
      <ServiceUpdateProgress />
      <ServiceUpdateConsent />
    </>
  )
}
