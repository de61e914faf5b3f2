import { launchAgentKind } from '../../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { startAgentInNewTab } from './start-agent'

/** Offered whether they are installed or not. */
const AGENTS = [
  ['codex', 'Codex'],
  ['claude-code', 'Claude'],
  ['agy', 'Antigravity'],
] as const

/** For the start screen of a workspace. */
export function StartAgentButtons() {
  const { t } = useTranslator()
  return AGENTS.map(([agent, name]) => (
    <button key={agent} type="button" className="button" onClick={() => startAgentInNewTab(agent)}>
      <AgentKindIcon kind={launchAgentKind(agent)} compact />
      {t('app.start.newAgent', { name })}
    </button>
  ))
}
