import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { AppDataPermissionGuide } from './app-data-permission-guide'

const root = document.getElementById('root')
if (!root) throw new Error('Permission guide root is missing.')
await startWindowLocalization(quilfen, 'shell.permissionGuide.windowTitle')
createRoot(root).render(<AppDataPermissionGuide />)
