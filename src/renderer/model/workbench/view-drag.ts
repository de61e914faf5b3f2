import { shallow } from 'zustand/vanilla/shallow'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { type DragOutcome, type DragPress, startPointerDrag } from '../../kit/drags/pointer-drag'
import { groupWithLeaf, showWorkbenchGroup } from '../selection/workbench-groups'
import type { WorkbenchDrag } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { leafKindOf } from '../views/view-kinds'

/** Lets a pressed header pull its view out of the group. */
export function dragView(press: DragPress, leafId: string, ghostLabel?: string): void {
  startPointerDrag(press, { start: () => startPaneDrag(leafId), end, ghostLabel })
}

/** Lets a pressed tab take its whole group along. */
export function dragGroup(press: DragPress, groupId: string): void {
  startPointerDrag(press, { start: () => startGroupDrag(groupId), end })
}

/** Takes a view out of its group, to be dropped elsewhere. Its own group takes the drop, too. */
export function startPaneDrag(leafId: string): void {
  pinLeaves([leafId])
  const groupId = groupWithLeaf(shell.getState(), leafId)?.id
  if (groupId) startDrag({ groupId, leafId, targetGroupId: groupId })
}

/** Takes a whole group along. */
function startGroupDrag(groupId: string): void {
  const group = shell.getState().workbenchLayout.groups.find(({ id }) => id === groupId)
  if (group) pinLeaves(workbenchLeafIds(group.root))
  startDrag({ groupId, leafId: null, targetGroupId: null })
}

function pinLeaves(leafIds: readonly string[]): void {
  for (const leafId of leafIds) leafKindOf(shell.getState(), leafId)?.pin?.(leafId)
}

export function endPaneDrag(): void {
  shell.setState({ workbenchDrag: null })
}

/** Notes where the drag would land now. Most moves of the pointer change nothing, and then nothing is drawn. */
export function aimDrag(aim: Partial<WorkbenchDrag>): void {
  const { workbenchDrag: drag } = shell.getState()
  const aimed = drag && { ...drag, ...aim }
  if (aimed && !shallow(aimed, drag)) shell.setState({ workbenchDrag: aimed })
}

function end({ handled }: DragOutcome): void {
  const returnGroupId = shell.getState().workbenchDrag?.returnGroupId
  endPaneDrag()
  if (!handled && returnGroupId) showWorkbenchGroup(returnGroupId)
}

function startDrag(drag: Pick<WorkbenchDrag, 'groupId' | 'leafId' | 'targetGroupId'>): void {
  shell.setState({
    workbenchDrag: { ...drag, hoveredTab: null, targetId: null, placement: null, returnGroupId: null },
  })
}
