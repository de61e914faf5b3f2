import { summarizeAgentActivity } from '../../domain/agents/agent-activity'
import type { AgentMonitorMachineState } from '../../domain/agents/agent-monitor-state'
import { useTranslator } from '../kit/localization/use-translator'

const ACTIVITIES = ['working', 'warning', 'done'] as const

/** A machine with the number of its agents that do something, want something or have finished. */
export function MachineSummaryRow({ machine }: { machine: AgentMonitorMachineState }) {
  const { t } = useTranslator()
  const { machineName, connectionState, agents } = machine
  const counts = summarizeAgentActivity(agents)
  const shown = ACTIVITIES.filter(activity => counts[activity] > 0)

  return (
    <div className="monitor-summary">
      <span
        className={`connection-dot ${connectionState}`}
        title={t(`agents.monitor.connection.${connectionState}`)}
      />
      <span className="monitor-summary-name" title={machineName}>
        {machineName}
      </span>
      {shown.map(activity => (
        <span key={activity} className={`monitor-count is-${activity}`}>
          {t(`agents.monitor.${activity}`, { count: counts[activity] })}
        </span>
      ))}
      {shown.length === 0 && (
        <span className="monitor-count">
          {connectionState === 'connected'
            ? t('agents.monitor.idle')
            : t(`agents.monitor.connection.${connectionState}`)}
        </span>
      )}
    </div>
  )
}
