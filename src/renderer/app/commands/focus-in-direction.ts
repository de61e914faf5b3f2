import { type Direction, nearestPaneInDirection } from '../../../domain/workbench/directional-focus'
import { frontLeafId } from '../../model/selection/front-view'
import { groupWithLeaf, selectWorkbenchGroup } from '../../model/selection/workbench-groups'
import { shell } from '../../model/state/shell-store'
import { cycleViewTab, cycleWorkspace } from './cycle-views'

/** Goes to the leaf that lies there. From the workbench's edge it is the next view tab or workspace instead. */
export function focusInDirection(direction: Direction): void {
  const state = shell.getState()
  const leafId = nearestPaneInDirection(shownLeaves(), frontLeafId(state), direction)
  if (leafId) selectWorkbenchGroup(groupWithLeaf(state, leafId)!.id, leafId)
  else BEYOND_THE_EDGE[direction]()
}

const BEYOND_THE_EDGE = {
  left: () => cycleViewTab(-1),
  right: () => cycleViewTab(1),
  up: () => cycleWorkspace(-1),
  down: () => cycleWorkspace(1),
}

function shownLeaves() {
  return [...document.querySelectorAll<HTMLElement>('[data-workbench-leaf-id]')]
    .map(element => {
      const { left, top, width, height } = element.getBoundingClientRect()
      return { id: element.dataset.workbenchLeafId!, left, top, width, height }
    })
    .filter(({ width }) => width > 0)
}
