import { isWorkspaceSectionCollapsed, visibleRailAgents } from '../../../domain/workspaces/rail-sections'
import { EMPTY_WORKSPACES } from '../../../domain/workspaces/snapshot-lookups'
import type { ShellState } from '../../model/state/shell-state'

/** The agents that the rail shows, in the order of their shortcuts. */
export function railAgents({ snapshot, leftRailSections }: ShellState) {
  return visibleRailAgents(snapshot?.workspaces ?? EMPTY_WORKSPACES, ({ id }, hasLiveAgents) =>
    isWorkspaceSectionCollapsed(leftRailSections, id, hasLiveAgents),
  )
}
