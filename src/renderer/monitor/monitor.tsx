import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { calmAnimations } from '../kit/timing/calm-animations'
import { LiveAgentMonitor } from './live-agent-monitor'

calmAnimations()
await startWindowLocalization(agentMonitor, 'agents.monitor.windowTitle')
createRoot(document.getElementById('root')!).render(<LiveAgentMonitor />)
