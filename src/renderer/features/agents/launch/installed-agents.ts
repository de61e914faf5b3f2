import { useEffect, useSyncExternalStore } from 'react'
import {
  InstalledAgentStore,
  type InstalledStatus,
  installedAgentList,
} from '../../../../domain/agents/installed-agents'
import {
  type LaunchAgent,
  type LaunchAgentMenus,
  launchAgentKind,
} from '../../../../domain/agents/launch-agents'
import { launchAgentsFor } from '../../../../domain/agents/offered-agents'
import { connectedServiceId } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'

const installedAgentStore = new InstalledAgentStore(
  (agent, command) => quilfen.validateAgentCommand(launchAgentKind(agent), command).then(() => true),
  Date.now,
)

/** Which agents the shown machine has. It is asked about them when the component appears. */
export function useInstalledAgentStatus(): InstalledStatus {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  const scope = useShell(answeringService)
  useSyncExternalStore(installedAgentStore.subscribe, installedAgentStore.getVersion)
  useEffect(() => {
    if (scope !== null) installedAgentStore.revalidate(scope, commands)
  }, [scope, commands])
  return installedAgentStore.status(scope, commands)
}

/** The agents that a menu offers on the shown machine. */
export function useOfferedAgents(menu: keyof LaunchAgentMenus): LaunchAgent[] {
  const commands = useShell(({ preferences }) => preferences.agentResumeCommands)
  const menus = useShell(({ preferences }) => preferences.launchAgentMenus)
  return launchAgentsFor(menu, commands, menus, installedAgentList(useInstalledAgentStatus()))
}

/** Before the machine has told its own commands, there are none that it could be asked about. */
function answeringService(state: ShellState): string | null {
  return state.agentSettings && connectedServiceId(state)
}

/** For a command that the machine has just accepted. */
export function noteInstalledAgent(agent: LaunchAgent, command: string): void {
  const scope = answeringService(shell.getState())
  if (scope !== null) installedAgentStore.record(scope, agent, command, true)
}
