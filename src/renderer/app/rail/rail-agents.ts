import { isWorkspaceSectionCollapsed, visibleRailAgents } from '../../../domain/workspaces/rail-sections'
import { EMPTY_WORKSPACES } from '../../../domain/workspaces/snapshot-lookups'
import type { ShellState } from '../../model/state/shell-state'

/** The agents that the rail shows, in the order of their shortcuts. */
export function railAgents({ snapshot, leftRailSections }: ShellState) {
  if (latest?.snapshot !== snapshot || latest?.leftRailSections !== leftRailSections) {
    const workspaces = snapshot?.workspaces ?? EMPTY_WORKSPACES
    const agents = visibleRailAgents(workspaces, ({ id }, hasLiveAgents) =>
      isWorkspaceSectionCollapsed(leftRailSections, id, hasLiveAgents),
    )
    latest = { snapshot, leftRailSections, agents }
  }
  return latest.agents
}

/** Each agent's row asks at every change of the page. */
let latest:
  | (Pick<ShellState, 'snapshot' | 'leftRailSections'> & { agents: ReturnType<typeof visibleRailAgents> })
  | undefined
