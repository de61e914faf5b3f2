import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { WorkbenchDrag } from '../state/shell-state'
import { shell } from '../state/shell-store'

/** Takes a view out of its group, to be dropped elsewhere. Its own group takes the drop, too. */
export function startPaneDrag(leafId: string): void {
  const { groups } = shell.getState().workbenchLayout
  const groupId = groups.find(({ root }) => workbenchLeafIds(root).includes(leafId))?.id
  if (groupId) startDrag({ groupId, leafId, targetGroupId: groupId })
}

/** Takes a whole group along. */
export function startGroupDrag(groupId: string): void {
  startDrag({ groupId, leafId: null, targetGroupId: null })
}

export function endPaneDrag(): void {
  shell.setState({ workbenchDrag: null })
}

function startDrag(drag: Pick<WorkbenchDrag, 'groupId' | 'leafId' | 'targetGroupId'>): void {
  shell.setState({
    workbenchDrag: { ...drag, hoveredTab: null, targetId: null, placement: null, returnGroupId: null },
  })
}
