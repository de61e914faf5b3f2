/*
 * Moves views between groups, or into a new one, and has the service's session tabs follow. Both
 * entry points work out the new layout first and give up if it comes back as the same object. The
 * shared last step changes the tabs, then applies the layout, then selects the moved view.
 */
import {
  detachWorkbenchLeaf,
  type GroupPosition,
  moveWorkbenchItem,
  type WorkbenchLayout,
} from '../../../domain/workbench/layout'
import { type WorkbenchPlacement, workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { frontLeafId } from '../selection/front-view'
import { dropTypedOn, holdTyping } from '../selection/hold-typing'
import { watchUser } from '../selection/leaf-keyboard'
import { selectWorkbenchGroup } from '../selection/workbench-groups'
import { tabsInScope } from '../state/selectors'
import { shell } from '../state/shell-store'
import { refreshSnapshot } from '../state/snapshot'
import { showErrorToast } from '../toasts/show-toast'
import { moveInWorkbench } from './page-workbench'
import { syncSessionTabsForWorkbenchMove, type WorkbenchMove } from './session-tab-moves'
import { endPaneDrag } from './view-drag'

/** Docks what is being dragged beside a node of a group. */
export async function dropViewOnGroup(
  targetGroupId: string,
  targetId: string,
  placement: WorkbenchPlacement,
): Promise<void> {
  // Taken before the drag ends, so the rest works with the drag and layout as they were at the
  // drop.
  const { workbenchDrag: drag, workbenchLayout: layout } = shell.getState()
  endPaneDrag()
  const source = layout.groups.find(({ id }) => id === drag?.groupId)
  const target = layout.groups.find(({ id }) => id === targetGroupId)
  if (!drag || !source || !target) return

  // Without a leaf the whole group moves: for a group of x and y, movingIds is then [x, y], while
  // dragging y alone gives [y].
  const leafId = drag.leafId ?? undefined
  const splitId = `workbench-split-${crypto.randomUUID()}`
  const moved = moveWorkbenchItem(layout, source.id, target.id, targetId, placement, splitId, leafId)
  if (moved === layout) return

  const movingIds = leafId === undefined ? workbenchLeafIds(source.root) : [leafId]
  // Read from the old layout, so the moved leaves are not among them when the groups differ.
  const targetIds = workbenchLeafIds(target.root)
  // Within one group the service's tabs stay as they are.
  const tabMove = source === target ? null : { movingIds, targetIds, leafId, placement }
  await move(moved, tabMove, 'app.errors.moveTab', target.id, movingIds[0]!)
}

/** Gives a view a group of its own, at the end or beside another group. */
export async function detachViewToGroup(leafId: string, position?: GroupPosition): Promise<void> {
  const { workbenchLayout: layout } = shell.getState()
  // The id is made here because the new group has to be selected by it once the move is done.
  const groupId = `workbench-group-${crypto.randomUUID()}`
  const detached = detachWorkbenchLeaf(layout, leafId, groupId, position)
  if (detached === layout) return

  // No target leaves, as the view joins no existing group.
  const tabMove: WorkbenchMove = { movingIds: [leafId], targetIds: [], leafId, placement: 'RIGHT' }
  await move(detached, tabMove, 'app.errors.detachTab', groupId, leafId)
}

/** What is typed on is meant for the moved view, which may not be in front yet. */
async function move(
  layout: WorkbenchLayout,
  tabMove: WorkbenchMove | null,
  failureTitle: 'app.errors.moveTab' | 'app.errors.detachTab',
  groupId: string,
  leafId: string,
): Promise<void> {
  // Whoever has turned to another view meanwhile may be typing there.
  const isAwaited = watchUser()
  // Handles its own failures, so callers of the two moves see no rejection from it.
  const moveNow = async () => {
    try {
      // A null tabMove asks nothing of the service and the layout is applied directly. False means
      // that the move was not carried out, and then the selection stays as it is.
      const isMoved = await moveInWorkbench(layout, async () => tabMove && moveSessionTabs(tabMove))
      if (isMoved && isAwaited()) selectWorkbenchGroup(groupId, leafId)
    } catch (failure) {
      // The view did not arrive, so keys held for it must not land in another one.
      dropTypedOn()
      showErrorToast(t(failureTitle), failure)
    }
  }
  // A leaf already in front receives the keys itself, so typing is held only for one that is not.
  await (leafId === frontLeafId(shell.getState()) ? moveNow() : holdTyping(moveNow))
}

/**
 * The state is read once, so readTabs keeps to the workspace of the start even if another is
 * selected meanwhile. Its refresh gives tabs no older than the call, and rejects when the window
 * has turned to another machine.
 */
function moveSessionTabs(move: WorkbenchMove): Promise<unknown> {
  const state = shell.getState()
  return syncSessionTabsForWorkbenchMove(tabsInScope(state), move, {
    detachPaneToTab: input => quilfen.detachPaneToTab(input),
    mergeSessionTab: input => quilfen.mergeSessionTab(input),
    readTabs: async () => scopeTabs(await refreshSnapshot(), state.selectedWorkspaceId) ?? [],
  })
}
