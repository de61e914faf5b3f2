/*
 * Turns a pointer drag over the canvas into a place for the dragged view. Each move stores its aim
 * in the shared `workbenchDrag` state, leaving the canvas clears it, and the drop reads it back
 * from there. A drop therefore lands where the last move aimed.
 */
import type { PointerEvent } from 'react'
import { dropSide, edgeDropSide } from '../../../domain/workbench/drop-side'
import { markPointerDropHandled } from '../../kit/drags/pointer-drag'
import { coveringKey, zoomedPaneId } from '../../model/selection/front-view'
import { activeGroup } from '../../model/selection/workbench-groups'
import { shell } from '../../model/state/shell-store'
import { dropViewOnGroup } from '../../model/workbench/group-moves'
import { aimDrag } from '../../model/workbench/view-drag'

/** Follows a drag over the canvas: beside the whole group near its edge, else beside the view below the pointer. */
export function dragOverCanvas({ currentTarget, target, clientX, clientY }: PointerEvent): void {
  const state = shell.getState()
  const { workbenchDrag: drag } = state
  const group = activeGroup(state)
  // A zoomed pane or a covering view hides the layout, so there is no place beside a view to aim
  // at.
  if (!drag || !group || zoomedPaneId(state) || coveringKey(state)) return
  // Accepts a drag already aimed at this group, or one of a view that came from it.
  const isFromHere = drag.leafId !== null && drag.groupId === group.id
  if (drag.targetGroupId !== group.id && !isFromHere) return

  const canvas = currentTarget.getBoundingClientRect()
  const edge = edgeDropSide(canvas, clientX, clientY)
  // Near the edge no slot is looked up, and the group's root becomes the target. The same happens
  // between slots, where the side is measured against the whole canvas.
  const slot = edge ? null : (target as Element).closest<HTMLElement>('[data-workbench-slot]')
  aimDrag({
    targetGroupId: group.id,
    targetId: slot?.dataset.workbenchSlot ?? group.root.id,
    placement: edge ?? dropSide(slot?.getBoundingClientRect() ?? canvas, clientX, clientY),
  })
}

export function dragOffCanvas(): void {
  aimDrag({ targetId: null, placement: null })
}

/** Takes what was let go over the canvas. */
export function dropOnCanvas(): void {
  const { workbenchDrag: drag } = shell.getState()
  // After `dragOffCanvas` the target and the placement are null, so letting go then does nothing
  // here and leaves the drop unmarked.
  if (!drag?.targetGroupId || !drag.targetId || !drag.placement) return
  markPointerDropHandled()
  void dropViewOnGroup(drag.targetGroupId, drag.targetId, drag.placement)
}
