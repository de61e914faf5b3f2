import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { LiveAgentMonitor } from './live-agent-monitor'

const root = document.getElementById('root')
if (!root) throw new Error('Agent Monitor root is missing.')
await startWindowLocalization(agentMonitor, 'agents.monitor.windowTitle')
createRoot(root).render(<LiveAgentMonitor />)
