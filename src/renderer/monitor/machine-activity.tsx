import {
  type AgentMonitorItem,
  type AgentMonitorMachineState,
  groupAgentsByWorkspace,
} from '../../domain/agents/agent-monitor-state'
import { AgentKindIcon } from '../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../kit/agents/agent-status-indicator'
import { useTranslator } from '../kit/localization/use-translator'
import { classNames } from '../kit/look/class-names'

interface MachineActivityProps {
  machine: AgentMonitorMachineState
  onActivate: (agentId: string) => void
}

/** A machine with each of its agents. */
export function MachineActivity({ machine, onActivate }: MachineActivityProps) {
  const { t } = useTranslator()
  const { machineName, connectionState, agents } = machine

  return (
    <section className="monitor-machine">
      <h2 className="monitor-machine-name">
        <span title={machineName}>{machineName}</span>
        <span
          className={`connection-dot ${connectionState}`}
          title={t(`agents.monitor.connection.${connectionState}`)}
        />
      </h2>
      {groupAgentsByWorkspace(agents).map(({ workspaceId, workspaceName, agents }) => (
        <div key={workspaceId}>
          <h3 className="monitor-workspace-name" title={workspaceName}>
            {workspaceName}
          </h3>
          {agents.map(agent => (
            <AgentRow key={agent.id} agent={agent} onActivate={onActivate} />
          ))}
        </div>
      ))}
      {agents.length === 0 && (
        <p className="monitor-no-agents">
          {connectionState === 'connected'
            ? t('agents.monitor.noAgents')
            : t(`agents.monitor.connection.${connectionState}`)}
        </p>
      )}
    </section>
  )
}

function AgentRow({
  agent,
  onActivate,
}: { agent: AgentMonitorItem } & Pick<MachineActivityProps, 'onActivate'>) {
  const { id, kind, title, state, active } = agent
  return (
    <button
      type="button"
      className={classNames('row monitor-agent', { 'is-active': active })}
      title={title}
      onClick={() => onActivate(id)}
    >
      <AgentKindIcon kind={kind} compact />
      <span className="monitor-agent-title">{title}</span>
      <AgentStatusIndicator state={state} />
    </button>
  )
}
