import { placeBeside } from './place-beside'
import type { ServiceSnapshot, SessionTab, Workspace } from './snapshot'

/**
 * Edits of the page's own snapshot, which show a change before the next refresh brings it. Taking away or moving
 * what is not there gives back the very same snapshot.
 */

/** Shows a tab that the service has just answered with, in the place of its earlier state if there is one. */
export function upsertSessionTab(snapshot: ServiceSnapshot, tab: SessionTab): ServiceSnapshot {
  if (!tab.workspaceId) return { ...snapshot, temporaryTabs: upsert(snapshot.temporaryTabs, tab) }
  const workspaces = snapshot.workspaces.map(workspace =>
    workspace.id === tab.workspaceId
      ? { ...workspace, sessionTabs: upsert(workspace.sessionTabs, tab) }
      : withoutTab(workspace, tab.id),
  )
  const { temporaryTabs } = removeSessionTab(snapshot, tab.id)
  return { ...snapshot, workspaces, temporaryTabs }
}

export function removeSessionTab(snapshot: ServiceSnapshot, tabId: string): ServiceSnapshot {
  const temporaryTabs = snapshot.temporaryTabs.filter(({ id }) => id !== tabId)
  const workspaces = snapshot.workspaces.map(workspace => withoutTab(workspace, tabId))
  const isUnchanged =
    temporaryTabs.length === snapshot.temporaryTabs.length && sameOrder(workspaces, snapshot.workspaces)
  return isUnchanged ? snapshot : { ...snapshot, temporaryTabs, workspaces }
}

/** Shows a workspace that the service has just answered with. A new one stands last. */
export function upsertWorkspace(snapshot: ServiceSnapshot, workspace: Workspace): ServiceSnapshot {
  return { ...snapshot, workspaces: upsert(snapshot.workspaces, workspace) }
}

export function removeWorkspace(snapshot: ServiceSnapshot, workspaceId: string): ServiceSnapshot {
  return { ...snapshot, workspaces: snapshot.workspaces.filter(({ id }) => id !== workspaceId) }
}

export function reorderWorkspaceInSnapshot(
  snapshot: ServiceSnapshot,
  workspaceId: string,
  targetWorkspaceId: string,
  before: boolean,
): ServiceSnapshot {
  const { workspaces } = snapshot
  const moved = workspaces.find(({ id }) => id === workspaceId)
  if (!moved || !workspaces.some(({ id }) => id === targetWorkspaceId)) return snapshot
  const reordered = placeBeside(workspaces, moved, targetWorkspaceId, before)
  return sameOrder(reordered, workspaces) ? snapshot : { ...snapshot, workspaces: reordered }
}

function upsert<Item extends { id: string }>(items: readonly Item[], item: Item): Item[] {
  const isKnown = items.some(({ id }) => id === item.id)
  return isKnown ? items.map(other => (other.id === item.id ? item : other)) : [...items, item]
}

function withoutTab(workspace: Workspace, tabId: string): Workspace {
  const sessionTabs = workspace.sessionTabs.filter(({ id }) => id !== tabId)
  return sessionTabs.length === workspace.sessionTabs.length ? workspace : { ...workspace, sessionTabs }
}

function sameOrder(workspaces: readonly Workspace[], others: readonly Workspace[]): boolean {
  return workspaces.every((workspace, index) => workspace === others[index])
}
