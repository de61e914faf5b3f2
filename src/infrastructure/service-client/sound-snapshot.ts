import { readBrowserProfiles } from '../../domain/browser/browser-profiles'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { readBrowserProfileLeases } from '../../domain/browser/profile-lease'
import { MOST_SIDE_BY_SIDE, readSplitTree } from '../../domain/workbench/read-layout'
import type { ServiceSnapshot, SessionTab, SplitNode, Workspace } from '../../domain/workspaces/snapshot'

/**
 * Workspaces, tabs and panes together, and sites. Each pane is a running shell, but saying so costs a machine nothing.
 */
const MOST_IDS = 3000

/**
 * The snapshot with what all who read it rely on: each workspace, tab and pane has an id of its own, a tab's tree holds
 * its panes and each once, and each text holds the record that it should.
 */
export function soundSnapshot(snapshot: ServiceSnapshot): ServiceSnapshot {
  const { browserSessionsJson, browserProfilesJson, browserProfileLeasesJson } = snapshot
  const ids = new Set<string>()
  return {
    ...snapshot,
    workspaces: snapshot.workspaces
      .filter(({ id }) => takeNew(ids, id))
      .map(workspace => soundWorkspace(workspace, ids)),
    temporaryTabs: soundTabs(snapshot.temporaryTabs, '', ids),
    browserSessionsJson: browserSessionsJson
      .slice(0, MOST_IDS)
      .filter(text => isReadable(() => readBrowserSessions([text]))),
    browserProfilesJson: isReadable(() => readBrowserProfiles(browserProfilesJson))
      ? browserProfilesJson
      : '',
    browserProfileLeasesJson: isReadable(() => readBrowserProfileLeases(browserProfileLeasesJson))
      ? browserProfileLeasesJson
      : '',
  }
}

export function soundWorkspace(workspace: Workspace, ids = new Set<string>()): Workspace {
  return { ...workspace, sessionTabs: soundTabs(workspace.sessionTabs, workspace.id, ids) }
}

export function soundTab(tab: SessionTab, ids = new Set<string>()): SessionTab {
  const panes = tab.panes.slice(0, MOST_SIDE_BY_SIDE)
  const paneIds = new Set(panes.map(({ id }) => id).filter(id => takeNew(ids, id)))
  const placed = new Set<string>()
  const root = withLeaves(readSplitTree(tab.root), id => paneIds.has(id) && takeNew(placed, id))
  return { ...tab, root, panes: panes.filter(({ id }) => placed.delete(id)) }
}

function soundTabs(tabs: readonly SessionTab[], workspaceId: string, ids: Set<string>): SessionTab[] {
  return tabs
    .filter(({ id }) => takeNew(ids, id))
    .map(tab => soundTab({ ...tab, workspaceId }, ids))
    .filter(({ panes }) => panes.length > 0)
}

/** The tree without the other leaves. */
function withLeaves(node: SplitNode | null, isWanted: (paneId: string) => boolean): SplitNode | null {
  if (!node?.branch) return node && isWanted(node.paneId) ? node : null
  const first = withLeaves(node.branch.first, isWanted)
  const second = withLeaves(node.branch.second, isWanted)
  return first && second ? { ...node, branch: { ...node.branch, first, second } } : (first ?? second)
}

function takeNew(ids: Set<string>, id: string): boolean {
  if (id === '' || ids.has(id) || ids.size >= MOST_IDS) return false
  ids.add(id)
  return true
}

function isReadable(read: () => unknown): boolean {
  try {
    read()
    return true
  } catch {
    return false
  }
}
