import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { LiveAgentMonitor } from './live-agent-monitor'

await startWindowLocalization(agentMonitor, 'agents.monitor.windowTitle')
createRoot(document.getElementById('root')!).render(<LiveAgentMonitor />)
