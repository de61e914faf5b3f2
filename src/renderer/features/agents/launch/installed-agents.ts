import { useEffect, useSyncExternalStore } from 'react'
import { InstalledAgentStore, installedAgentList } from '../../../../domain/agents/installed-agents'
import {
  type LaunchAgent,
  type LaunchAgentMenus,
  launchAgentKind,
} from '../../../../domain/agents/launch-agents'
import { launchAgentsFor } from '../../../../domain/agents/offered-agents'
import { useShell } from '../../../model/state/shell-store'

const installedAgentStore = new InstalledAgentStore(
  (agent, command) => quilfen.validateAgentCommand(launchAgentKind(agent), command).then(() => true),
  Date.now,
)

/** The agents that a menu offers on the shown machine, which is asked about them when the menu appears. */
export function useOfferedAgents(menu: keyof LaunchAgentMenus): LaunchAgent[] {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  const menus = useShell(({ preferences }) => preferences.launchAgentMenus)
  const scope = useShell(({ connectionState, serviceIdentity }) =>
    connectionState === 'connected' ? (serviceIdentity?.serviceId ?? null) : null,
  )
  useSyncExternalStore(installedAgentStore.subscribe, installedAgentStore.getVersion)
  useEffect(() => {
    if (scope !== null) installedAgentStore.revalidate(scope, commands)
  }, [scope, commands])
  return launchAgentsFor(
    menu,
    commands,
    menus,
    installedAgentList(installedAgentStore.status(scope, commands)),
  )
}
