import { type Direction, nearestPaneInDirection } from '../../../domain/workbench/directional-focus'
import { giveKeyboardTo } from '../../model/selection/pane-keyboard'
import { focusPane } from '../../model/selection/select-terminals'
import { frontLeafId } from '../../model/selection/workbench-groups'
import { shell } from '../../model/state/shell-store'
import { cycleViewTab, cycleWorkspace } from './cycle-views'

/** Goes to the pane that lies there. From the workbench's edge it is the next view tab or workspace instead. */
export function focusInDirection(direction: Direction): void {
  const paneId = nearestPaneInDirection(shownPanes(), frontLeafId(shell.getState()), direction)
  if (!paneId) {
    BEYOND_THE_EDGE[direction]()
    return
  }
  focusPane(paneId)
  giveKeyboardTo(paneId)
}

const BEYOND_THE_EDGE = {
  left: () => cycleViewTab(-1),
  right: () => cycleViewTab(1),
  up: () => cycleWorkspace(-1),
  down: () => cycleWorkspace(1),
}

function shownPanes() {
  return [...document.querySelectorAll<HTMLElement>('[data-pane-id]')]
    .map(element => {
      const { left, top, width, height } = element.getBoundingClientRect()
      return { id: element.dataset.paneId!, left, top, width, height }
    })
    .filter(({ width }) => width > 0)
}
