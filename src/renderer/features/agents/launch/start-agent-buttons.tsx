/*
 * Draws one button for each integration provider, and a press starts that agent in a new tab. The
 * list is a constant, so an agent that is not installed still gets its button, and a failed start
 * is reported by the starting code.
 */
import { agentShortName } from '../../../../domain/agents/agent-catalog'
import { AGENT_INTEGRATION_PROVIDERS } from '../../../../domain/agents/agent-integration'
import { launchAgentKind } from '../../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { startAgentInNewTab } from './start-agent'

/** For the start screen of a workspace. They are there whether the agents are installed or not. */
export function StartAgentButtons() {
  const { t } = useTranslator()
  return AGENT_INTEGRATION_PROVIDERS.map(agent => {
    const kind = launchAgentKind(agent)
    return (
      <button key={agent} type="button" className="button" onClick={() => startAgentInNewTab(agent)}>
        <AgentKindIcon kind={kind} compact />
        {t('app.start.newAgent', { name: agentShortName(kind) })}
      </button>
    )
  })
}
