import type { DetachPaneInput, MergeSessionTabInput } from '../../../domain/channels/workspace-channels'
import { axisOf, isBefore, type WorkbenchPlacement } from '../../../domain/workbench/split-tree'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { findTabWithPane } from '../../../domain/workspaces/snapshot-lookups'

/** A move between two groups. */
export interface WorkbenchMove {
  /** The moved leaf, or all leaves of the moved group. */
  movingIds: readonly string[]
  /** All leaves of the target group. */
  targetIds: readonly string[]
  /** The leaf when it moves alone. */
  leafId?: string
  placement: WorkbenchPlacement
}

export interface SessionTabRequests {
  detachPaneToTab(input: DetachPaneInput): Promise<void>
  mergeSessionTab(input: MergeSessionTabInput): Promise<void>
  /** Reads the snapshot anew, for the session tabs as they are after the last request. */
  readTabs(): Promise<readonly SessionTab[]>
}

/**
 * Lets the service's session tabs follow a move: terminals side by side in one group belong to one session tab.
 * Answers with the session tabs as they are then.
 */
export async function syncSessionTabsForWorkbenchMove(
  tabs: readonly SessionTab[],
  { movingIds, targetIds, leafId, placement }: WorkbenchMove,
  requests: SessionTabRequests,
): Promise<readonly SessionTab[]> {
  let current = tabs
  let source = findTabWithPane(current, movingIds)
  const targetTabId = findTabWithPane(current, targetIds)?.id

  if (source && leafId !== undefined && source.panes.length > 1) {
    await requests.detachPaneToTab({
      paneId: leafId,
      targetSessionTabId: source.id,
      before: false,
      expectedLayoutVersion: source.layoutVersion,
    })
    current = await requests.readTabs()
    source = findTabWithPane(current, [leafId])
    if (!source) throw new Error('The moved terminal was closed during the move.')
  }

  if (source && targetTabId !== undefined && source.id !== targetTabId) {
    const target = current.find(tab => tab.id === targetTabId)
    if (!target?.root) throw new Error('The target terminal was closed during the move.')
    await requests.mergeSessionTab({
      sourceSessionTabId: source.id,
      targetNodeId: target.root.id,
      axis: axisOf(placement),
      before: isBefore(placement),
      expectedSourceLayoutVersion: source.layoutVersion,
      expectedTargetLayoutVersion: target.layoutVersion,
    })
    current = await requests.readTabs()
  }
  return current
}
