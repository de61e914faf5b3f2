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
  return { ...snapshot, workspaces }
}

export function removeSessionTab(snapshot: ServiceSnapshot, tabId: string): ServiceSnapshot {
  const temporaryTabs = snapshot.temporaryTabs.filter(({ id }) => id !== tabId)
  const workspaces = snapshot.workspaces.map(workspace => withoutTab(workspace, tabId))
  const isUnchanged =
    temporaryTabs.length === snapshot.temporaryTabs.length && sameOrder(workspaces, snapshot.workspaces)
  return isUnchanged ? snapshot : { ...snapshot, temporaryTabs, workspaces }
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

function upsert(tabs: readonly SessionTab[], tab: SessionTab): SessionTab[] {
  const isKnown = tabs.some(({ id }) => id === tab.id)
  return isKnown ? tabs.map(other => (other.id === tab.id ? tab : other)) : [...tabs, tab]
}

function withoutTab(workspace: Workspace, tabId: string): Workspace {
  const sessionTabs = workspace.sessionTabs.filter(({ id }) => id !== tabId)
  return sessionTabs.length === workspace.sessionTabs.length ? workspace : { ...workspace, sessionTabs }
}

function sameOrder(workspaces: readonly Workspace[], others: readonly Workspace[]): boolean {
  return workspaces.every((workspace, index) => workspace === others[index])
}
