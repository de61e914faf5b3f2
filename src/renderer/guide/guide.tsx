/*
 * Starts the guide's window, waiting for localization before the first render so that its texts
 * are ready.
 */
import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { AppDataPermissionGuide } from './app-data-permission-guide'

await startWindowLocalization(quilfen, 'shell.permissionGuide.windowTitle')
createRoot(document.getElementById('root')!).render(<AppDataPermissionGuide />)
