import type { PointerEvent } from 'react'
import { markPointerDropHandled } from '../../kit/drags/pointer-drag'
import { activeGroup, selectWorkbenchGroup, showWorkbenchGroup } from '../../model/selection/workbench-groups'
import type { HoveredTab } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { coveringKindOf } from '../../model/views/view-kinds'
import { moveViewTab } from '../../model/views/view-tabs'
import { detachViewToGroup, dropViewOnGroup } from '../../model/workbench/group-moves'
import { aimDrag } from '../../model/workbench/view-drag'

/** The share of a tab's width, at either side, that stands for the place beside it. */
const SIDE_SHARE = 0.22
/** A drag crosses the middle of many tabs. Only one on which it rests is meant. */
const REST_MS = 450

let restTimer: ReturnType<typeof setTimeout> | undefined

/** Follows a drag over the tab strip. */
export function dragOverTabs({ target, clientX }: PointerEvent): void {
  const { workbenchDrag: drag } = shell.getState()
  if (!drag) return
  const tab = (target as Element).closest<HTMLElement>('[data-view-tab-key]')
  const isOwnTab = drag.leafId === null && tab?.dataset.viewTabKey === drag.groupId
  hoverTab(tab && !isOwnTab ? tabUnder(tab, clientX) : null)
}

export function dragOffTabs(): void {
  hoverTab(null)
}

/** Takes what was let go over the tab strip. */
export function dropOnTabs(): void {
  const { workbenchDrag: drag } = shell.getState()
  if (!drag) return
  const { groupId, leafId, hoveredTab, targetId } = drag
  const position = hoveredTab && { targetGroupId: hoveredTab.groupId, before: hoveredTab.part === 'before' }

  if (hoveredTab?.part === 'middle') {
    if (targetId === null) return
    markPointerDropHandled()
    void dropViewOnGroup(hoveredTab.groupId, targetId, 'RIGHT')
  } else if (leafId !== null) {
    markPointerDropHandled()
    void detachViewToGroup(leafId, position && !coveringKindOf(position.targetGroupId) ? position : undefined)
  } else if (position) {
    markPointerDropHandled()
    moveViewTab(groupId, position.targetGroupId, position.before)
    selectWorkbenchGroup(groupId)
  }
}

function hoverTab(hoveredTab: HoveredTab | null): void {
  const previous = shell.getState().workbenchDrag?.hoveredTab
  if (previous?.groupId === hoveredTab?.groupId && previous?.part === hoveredTab?.part) return
  clearTimeout(restTimer)
  aimDrag({ hoveredTab, targetId: null, placement: null })
  if (hoveredTab?.part === 'middle') restTimer = setTimeout(() => joinGroup(hoveredTab), REST_MS)
}

/** Brings the group in front: what is dragged can join it right here, or go on to a place within it. */
function joinGroup(hoveredTab: HoveredTab): void {
  const state = shell.getState()
  const group = state.workbenchLayout.groups.find(({ id }) => id === hoveredTab.groupId)
  if (!group || state.workbenchDrag?.hoveredTab !== hoveredTab) return
  const returnGroupId = state.workbenchDrag.returnGroupId ?? activeGroup(state)?.id ?? null
  showWorkbenchGroup(group.id)
  aimDrag({ targetGroupId: group.id, targetId: group.root.id, placement: 'RIGHT', returnGroupId })
}

function tabUnder(tab: HTMLElement, pointerX: number): HoveredTab {
  const { left, width } = tab.getBoundingClientRect()
  const share = (pointerX - left) / width
  const key = tab.dataset.viewTabKey!
  // Nothing can join a covering view.
  const side = coveringKindOf(key) ? 0.5 : SIDE_SHARE
  return { groupId: key, part: share < side ? 'before' : share >= 1 - side ? 'after' : 'middle' }
}
