import { LAUNCH_AGENTS, type LaunchAgent, type LaunchAgentMenus } from './launch-agents'

/** The agents that a menu offers. `installed` is null until the machine has told which ones it has. */
export function launchAgentsFor(
  menu: keyof LaunchAgentMenus,
  commands: Readonly<Partial<Record<LaunchAgent, string>>>,
  menus: Readonly<Record<LaunchAgent, LaunchAgentMenus>>,
  installed: readonly LaunchAgent[] | null,
): LaunchAgent[] {
  return availableLaunchAgents(commands).filter(
    agent => menus[agent][menu] && (installed?.includes(agent) ?? true),
  )
}

/** The agents for which there is a command. */
export function availableLaunchAgents(
  commands: Readonly<Partial<Record<LaunchAgent, string>>>,
): LaunchAgent[] {
  return LAUNCH_AGENTS.filter(agent => commands[agent]?.trim())
}

export function preferredLaunchAgent(
  preferred: LaunchAgent,
  offered: readonly LaunchAgent[],
): LaunchAgent | null {
  return offered.includes(preferred) ? preferred : (offered[0] ?? null)
}
