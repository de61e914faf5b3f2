import { Radar, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { AgentMonitorState } from '../../domain/agents/agent-monitor-state'
import { errorMessage } from '../../domain/error-message'
import { useTranslator } from '../kit/localization/use-translator'
import { IconButton } from '../kit/look/icon-button'
import { MachineActivity } from './machine-activity'
import { MachineSummaryRow } from './machine-summary-row'
import './live-agent-monitor.css'

/** What the agents of all chosen machines do, for a glance while another program is in front. */
export function LiveAgentMonitor() {
  const { t } = useTranslator()
  const [state, setState] = useState<AgentMonitorState>()
  const [error, setError] = useState<string>()
  const theme = state?.theme ?? 'dark'

  const attempt = (request: Promise<void>) => {
    setError(undefined)
    request.catch(failure => setError(errorMessage(failure)))
  }

  useEffect(() => {
    const stopListening = agentMonitor.onStateChanged(setState)
    agentMonitor.getState().then(setState, failure => setError(errorMessage(failure)))
    return stopListening
  }, [])

  useEffect(() => {
    document.documentElement.dataset.theme = theme
  }, [theme])

  return (
    <main className="live-agent-monitor">
      <header className="monitor-header">
        <Radar />
        <h1>{t('agents.monitor.title')}</h1>
        <span className="monitor-machine-count">
          {state ? t('agents.monitor.machineCount', { count: state.machines.length }) : 'Quillfen'}
        </span>
        <IconButton label={t('agents.monitor.turnOff')} onClick={() => attempt(agentMonitor.disable())}>
          <X />
        </IconButton>
      </header>
      <section
        className={`monitor-list is-${state?.displayMode}`}
        aria-label={t('agents.monitor.liveAgents')}
      >
        {!state && <p className="empty-note">{t('agents.monitor.waitingForWindow')}</p>}
        {state?.machines.length === 0 && <p className="empty-note">{t('agents.monitor.chooseMachines')}</p>}
        {state?.machines.map(machine =>
          state.displayMode === 'summary' ? (
            <MachineSummaryRow key={machine.machineId} machine={machine} />
          ) : (
            <MachineActivity
              key={machine.machineId}
              machine={machine}
              onActivate={agentId => attempt(agentMonitor.activateAgent(machine.machineId, agentId))}
            />
          ),
        )}
      </section>
      {error !== undefined && (
        <p className="monitor-error" role="alert">
          {error}
        </p>
      )}
    </main>
  )
}
