import { installedAgentList } from '../../../domain/agents/installed-agents'
import { type LaunchAgent, launchAgentName } from '../../../domain/agents/launch-agents'
import { launchAgentsFor, preferredLaunchAgent } from '../../../domain/agents/offered-agents'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { t } from '../../../locales/i18n'
import { selectedWorkspace } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { useInstalledAgentStatus } from '../agents/launch/installed-agents'

interface QuickAsk {
  /** Null until the machine has told which agents it has. */
  offered: readonly LaunchAgent[] | null
  agent: LaunchAgent | null
  /** Whom the question goes to, or why there is nobody. Null where no agent can be started. */
  notice: string | null
}

/** The agents that can be asked something in a new tab. The one chosen this time comes before the user's usual one. */
export function useQuickAsk(chosen: LaunchAgent | null): QuickAsk {
  const { agentResumeCommands, launchAgentMenus, quickAskAgent } = useShell(({ preferences }) => preferences)
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const workspace = useShell(selectedWorkspace)
  const installed = installedAgentList(useInstalledAgentStatus())
  const offered = installed && launchAgentsFor('quickAsk', agentResumeCommands, launchAgentMenus, installed)
  const wanted = chosen && offered?.includes(chosen) ? chosen : quickAskAgent
  const agent = offered && preferredLaunchAgent(wanted, offered)
  if (!isConnected || !workspace) return { offered, agent, notice: null }

  const names = agent && { agent: launchAgentName(agent), workspace: workspaceName(workspace) }
  const noAgentKey = installed?.length ? 'shell.search.ask.notEnabled' : 'shell.search.ask.notInstalled'
  const notice = names
    ? t('shell.search.ask.subtitle', names)
    : t(installed ? noAgentKey : 'shell.search.ask.checking')
  return { offered, agent, notice }
}
