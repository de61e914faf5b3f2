import { parseJson } from '../parse-json'
import { fieldsOf } from '../plain-record'
import type { Workspace } from './snapshot'
import { type AgentEntry, liveWorkspaceAgents } from './snapshot-lookups'

/** What the user folded and unfolded in the left rail. No workspace is in both lists. */
export interface LeftRailSections {
  collapsedWorkspaceIds: readonly string[]
  expandedWorkspaceIds: readonly string[]
}

/** Reads what the page stored; anything else than ids is left out. */
export function readLeftRailSections(text: string | null): LeftRailSections {
  const stored = parseJson(text ?? '')
  const { collapsedWorkspaceIds, expandedWorkspaceIds } = fieldsOf(stored)
  return {
    collapsedWorkspaceIds: texts(collapsedWorkspaceIds),
    expandedWorkspaceIds: texts(expandedWorkspaceIds),
  }
}

/** Without a choice of the user, a workspace is open while agents run in it. */
export function isWorkspaceSectionCollapsed(
  { collapsedWorkspaceIds, expandedWorkspaceIds }: LeftRailSections,
  workspaceId: string,
  hasLiveAgents: boolean,
): boolean {
  if (collapsedWorkspaceIds.includes(workspaceId)) return true
  return !expandedWorkspaceIds.includes(workspaceId) && !hasLiveAgents
}

export function expandWorkspaceSection(
  workspaceId: string,
): (sections: LeftRailSections) => LeftRailSections {
  return sections => setWorkspaceSectionCollapsed(sections, workspaceId, false)
}

export function toggleWorkspaceSection(
  workspaceId: string,
  isCollapsed: boolean,
): (sections: LeftRailSections) => LeftRailSections {
  return sections => setWorkspaceSectionCollapsed(sections, workspaceId, !isCollapsed)
}

/** The agents that the rail shows, in the order of their numbers. */
export function visibleRailAgents(
  workspaces: readonly Workspace[],
  isCollapsed: (workspace: Workspace, hasLiveAgents: boolean) => boolean,
): (AgentEntry & { owner: Workspace })[] {
  return workspaces.flatMap(owner => {
    const agents = liveWorkspaceAgents(owner)
    return isCollapsed(owner, agents.length > 0) ? [] : agents.map(entry => ({ ...entry, owner }))
  })
}

function setWorkspaceSectionCollapsed(
  sections: LeftRailSections,
  workspaceId: string,
  collapsed: boolean,
): LeftRailSections {
  const { collapsedWorkspaceIds, expandedWorkspaceIds } = sections
  const [chosen, other] = collapsed
    ? [collapsedWorkspaceIds, expandedWorkspaceIds]
    : [expandedWorkspaceIds, collapsedWorkspaceIds]
  if (chosen.includes(workspaceId) && !other.includes(workspaceId)) return sections
  const without = (ids: readonly string[]) => ids.filter(id => id !== workspaceId)
  const withId = [...without(chosen), workspaceId]
  return collapsed
    ? { collapsedWorkspaceIds: withId, expandedWorkspaceIds: without(other) }
    : { collapsedWorkspaceIds: without(other), expandedWorkspaceIds: withId }
}

function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.filter(item => typeof item === 'string') : []
}
