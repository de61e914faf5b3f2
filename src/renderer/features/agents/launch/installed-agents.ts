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

/** The agents that a menu offers on the shown machine. Until that has answered, those for which there is a command. */
export function useOfferedAgents(menu: keyof LaunchAgentMenus): LaunchAgent[] {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  const menus = useShell(({ preferences }) => preferences.launchAgentMenus)
  return launchAgentsFor(menu, commands, menus, useInstalledAgents())
}

/** The agents of the shown machine, which is asked when they are to be seen. Null until it has answered for each. */
export function useInstalledAgents(): LaunchAgent[] | null {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  const scope = useShell(({ connectionState, serviceIdentity }) =>
    connectionState === 'connected' ? (serviceIdentity?.serviceId ?? null) : null,
  )
  useSyncExternalStore(installedAgentStore.subscribe, installedAgentStore.getVersion)
  useEffect(() => {
    if (scope !== null) installedAgentStore.revalidate(scope, commands)
  }, [scope, commands])
  return installedAgentList(installedAgentStore.status(scope, commands))
}
