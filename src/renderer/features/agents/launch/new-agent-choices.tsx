/*
 * Turns the agents offered for the new-tab menu into menu choices, each described by the command
 * that would start it. Choosing one starts it in a new tab without a first question.
 */
import { launchAgentKind, launchAgentName } from '../../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { MenuChoice } from '../../../kit/popups/choice-menu'
import { useShell } from '../../../model/state/shell-store'
import { useOfferedAgents } from './installed-agents'
import { startAgentInNewTab } from './start-agent'

/** The agents in the menu of new tabs. They start only in a workspace. */
export function NewAgentChoices() {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  // Without a selected workspace the choices stay visible but disabled, since a start would just
  // answer false.
  const isInWorkspace = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId !== null)

  return useOfferedAgents('newTab').map(agent => (
    <MenuChoice
      key={agent}
      icon={<AgentKindIcon kind={launchAgentKind(agent)} compact />}
      name={launchAgentName(agent)}
      description={commands[agent]}
      isDisabled={!isInWorkspace}
      onChoose={() => startAgentInNewTab(agent)}
    />
  ))
}
