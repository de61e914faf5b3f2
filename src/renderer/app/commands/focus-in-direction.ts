import {
  type Direction,
  leafRectangles,
  nearestPaneInDirection,
} from '../../../domain/workbench/directional-focus'
import { coveringKey, frontLeafId, zoomedPaneId } from '../../model/selection/front-view'
import { activeGroup, groupWithLeaf, selectWorkbenchGroup } from '../../model/selection/workbench-groups'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { cycleViewTab, cycleWorkspace } from './cycle-views'

/** Goes to the leaf that lies there. From the workbench's edge it is the next view tab or workspace instead. */
export function focusInDirection(direction: Direction): void {
  const state = shell.getState()
  const leafId = nearestPaneInDirection(shownLeaves(state), frontLeafId(state), direction)
  if (leafId) selectWorkbenchGroup(groupWithLeaf(state, leafId)!.id, leafId)
  else BEYOND_THE_EDGE[direction]()
}

const BEYOND_THE_EDGE = {
  left: () => cycleViewTab(-1),
  right: () => cycleViewTab(1),
  up: () => cycleWorkspace(-1),
  down: () => cycleWorkspace(1),
}

/** As the window shows them, also while their machine is lost and nothing is drawn. */
function shownLeaves(state: ShellState) {
  const tree = activeGroup(state)?.root
  if (!tree || coveringKey(state) || zoomedPaneId(state)) return []
  return leafRectangles(tree, document.querySelector('.canvas')!.getBoundingClientRect())
}
