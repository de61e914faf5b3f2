import type { Agent } from '../agents/agent'
import { isAgentPresent } from '../agents/agent-state'
import { findSplitNode } from '../workbench/split-tree'
import type { Pane, ServiceSnapshot, SessionTab, SplitNode, Workspace } from './snapshot'

/** Where a tab stands. Temporary tabs have no workspace. */
export interface TabLocation {
  workspace: Workspace | null
  tab: SessionTab
}

export interface PaneLocation extends TabLocation {
  pane: Pane
}

export interface AgentEntry {
  agent: Agent
  tab: SessionTab
  pane: Pane
}

/** What stands in for a missing snapshot. It is the same list every time, so that nothing is drawn anew. */
export const EMPTY_WORKSPACES: readonly Workspace[] = []
export const EMPTY_TEMPORARY_TABS: readonly SessionTab[] = []

export function findPaneInSnapshot(snapshot: ServiceSnapshot | null, paneId: string): PaneLocation | null {
  return (snapshot && panesOf(snapshot).get(paneId)) ?? null
}

export function isPaneRunning(snapshot: ServiceSnapshot | null, paneId: string): boolean {
  return findPaneInSnapshot(snapshot, paneId)?.pane.exited === false
}

export function findTabInSnapshot(
  snapshot: ServiceSnapshot | null,
  sessionTabId: string,
): TabLocation | null {
  return tabLocations(snapshot).find(({ tab }) => tab.id === sessionTabId) ?? null
}

export function findWorkspaceInSnapshot(
  snapshot: ServiceSnapshot | null,
  workspaceId: string | null,
): Workspace | undefined {
  return snapshot?.workspaces.find(({ id }) => id === workspaceId)
}

/** The first of the tabs that holds any of these panes. */
export function findTabWithPane(
  tabs: readonly SessionTab[],
  paneIds: readonly string[],
): SessionTab | undefined {
  return tabs.find(({ panes }) => panes.some(({ id }) => paneIds.includes(id)))
}

/** The session tabs of a workspace, or without one the temporary tabs. Undefined for an unknown workspace. */
export function scopeTabs(snapshot: ServiceSnapshot, workspaceId: string | null): SessionTab[] | undefined {
  if (workspaceId === null) return snapshot.temporaryTabs
  return findWorkspaceInSnapshot(snapshot, workspaceId)?.sessionTabs
}

/** Whether a node of the tree, branches included, has that id. */
export function splitTreeContains(root: SplitNode | null, nodeId: string): boolean {
  return root !== null && findSplitNode(root, nodeId) !== undefined
}

/** Whether that very agent still runs in the pane. */
export function hasLiveAgent(snapshot: ServiceSnapshot, paneId: string, agentId: string): boolean {
  const pane = findPaneInSnapshot(snapshot, paneId)?.pane
  return pane?.agent?.id === agentId && !pane.exited && isAgentPresent(pane.agent.state)
}

export function workspaceAgents(workspace: Workspace): AgentEntry[] {
  return agentsOfTabs(workspace.sessionTabs)
}

export function liveWorkspaceAgents(workspace: Workspace): AgentEntry[] {
  return liveAgentsOfTabs(workspace.sessionTabs)
}

export function liveAgentsOfTabs(tabs: readonly SessionTab[]): AgentEntry[] {
  return agentsOfTabs(tabs).filter(({ agent }) => isAgentPresent(agent.state))
}

export function agentsInSnapshot(snapshot: ServiceSnapshot | null): AgentEntry[] {
  return agentsOfTabs(tabLocations(snapshot).map(({ tab }) => tab))
}

function agentsOfTabs(tabs: readonly SessionTab[]): AgentEntry[] {
  return tabs.flatMap(tab =>
    tab.panes.flatMap(pane => (pane.agent ? [{ agent: pane.agent, tab, pane }] : [])),
  )
}

/** Every pane and every agent's row asks at each change of the page. */
const panesBySnapshot = new WeakMap<ServiceSnapshot, ReadonlyMap<string, PaneLocation>>()

function panesOf(snapshot: ServiceSnapshot): ReadonlyMap<string, PaneLocation> {
  const known = panesBySnapshot.get(snapshot)
  if (known) return known
  const panes = new Map(
    tabLocations(snapshot).flatMap(location =>
      location.tab.panes.map(pane => [pane.id, { ...location, pane }] as const),
    ),
  )
  panesBySnapshot.set(snapshot, panes)
  return panes
}

function tabLocations(snapshot: ServiceSnapshot | null): TabLocation[] {
  if (!snapshot) return []
  return [
    ...snapshot.temporaryTabs.map(tab => ({ workspace: null, tab })),
    ...snapshot.workspaces.flatMap(workspace => workspace.sessionTabs.map(tab => ({ workspace, tab }))),
  ]
}
