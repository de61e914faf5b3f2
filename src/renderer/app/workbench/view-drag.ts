import { shallow } from 'zustand/vanilla/shallow'
import { type DragOutcome, type DragPress, startPointerDrag } from '../drags/pointer-drag'
import { showWorkbenchGroup } from '../selection/workbench-groups'
import type { WorkbenchDrag } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { endPaneDrag, startGroupDrag, startPaneDrag } from './pane-drag'

/** Lets a pressed header pull its view out of the group. */
export function dragView(press: DragPress, leafId: string): void {
  startPointerDrag(press, { start: () => startPaneDrag(leafId), end })
}

/** Lets a pressed tab take its whole group along. */
export function dragGroup(press: DragPress, groupId: string): void {
  startPointerDrag(press, { start: () => startGroupDrag(groupId), end })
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
