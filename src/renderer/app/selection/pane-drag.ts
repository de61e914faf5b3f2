import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { shell } from '../state/shell-store'

/** Takes a view out of its group, to be dropped elsewhere. Its own group takes the drop, too. */
export function startPaneDrag(leafId: string): void {
  const { groups } = shell.getState().workbenchLayout
  const groupId = groups.find(({ root }) => workbenchLeafIds(root).includes(leafId))?.id
  if (!groupId) return
  shell.setState({
    workbenchDrag: { groupId, leafId, targetGroupId: groupId, targetId: null, placement: null, bounds: null },
  })
}

export function endPaneDrag(): void {
  shell.setState({ workbenchDrag: null })
}
