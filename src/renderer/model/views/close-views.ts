/*
 * Closes the view in front, a single leaf or a whole group by handing each view to the kind that
 * owns it. Leaf kinds may first ask the user through mayClose, and after such a wait nothing
 * closes unless the same workspace is still shown.
 */
import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { coveringKey, frontLeafId } from '../selection/front-view'
import { activeGroup } from '../selection/workbench-groups'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import type { LeafKind } from './view-kinds'
import { coveringKindOf, leafKindOf, viewKinds } from './view-kinds'

export function closeFrontView(): unknown {
  const state = shell.getState()
  const key = coveringKey(state)
  // A covering view goes before any leaf, and without a mayClose question.
  if (key !== null) return coveringKindOf(key)?.close(key)
  const leafId = frontLeafId(state)
  return leafId && closeLeaf(leafId)
}

export async function closeLeaf(leafId: string): Promise<void> {
  const kind = leafKindOf(shell.getState(), leafId)
  const isStillShown = stillShown('workspace')
  // A kind without mayClose closes at once.
  if (kind?.mayClose && !((await kind.mayClose([leafId])) && isStillShown())) return
  await kind?.close(leafId)
}

export async function closeActiveGroup(): Promise<void> {
  const group = activeGroup(shell.getState())
  if (group) await closeWorkbenchGroup(group)
}

/** Closes all that a group shows, one kind after another. The first view that stays open ends it. */
export async function closeWorkbenchGroup({ root }: WorkbenchGroup): Promise<void> {
  const state = shell.getState()
  const closing = viewKinds()
    .leaves.map(kind => ({
      kind,
      leafIds: workbenchLeafIds(root).filter(id => leafKindOf(state, id) === kind),
    }))
    .filter(({ leafIds }) => leafIds.length > 0)

  // Leaves of another workspace can have the same ids.
  const isStillShown = stillShown('workspace')
  // All questions come before the first closing, so one refusal leaves the whole group open.
  for (const { kind, leafIds } of closing) {
    if (kind.mayClose && !(await kind.mayClose(leafIds))) return
  }
  // Checked again for each kind, since the window may turn elsewhere while the previous one
  // closes.
  for (const { kind, leafIds } of closing) {
    if (!isStillShown() || !(await closeTogether(kind, leafIds))) return
  }
}

async function closeTogether(kind: LeafKind, leafIds: readonly string[]): Promise<boolean> {
  if (kind.closeWithGroup) return kind.closeWithGroup(leafIds)
  // Leaves of one kind close side by side. If one fails, the error ends the loop above, but
  // closings already begun run on.
  await Promise.all(leafIds.map(leafId => kind.close(leafId)))
  return true
}
