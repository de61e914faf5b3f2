import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { arrangeViewTabs, moveInViewTabOrder } from '../../../domain/workbench/view-tab-order'
import { coveringKey, showCoveringView } from '../selection/front-view'
import { activeGroup, selectWorkbenchGroup, showWorkbenchGroup } from '../selection/workbench-groups'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { updateWorkbench } from '../workbench/page-workbench'
import { coveringKindOf, viewKinds } from './view-kinds'

/** The keys of the view tabs from left to right: the ids of the groups, and those of the covering views. */
export function viewTabOrder(state: ShellState): string[] {
  const groupIds = state.workbenchLayout.groups.map(({ id }) => id)
  const coveringKeys = viewKinds().coverings.flatMap(kind => kind.tabs(state))
  return arrangeViewTabs(state.arrangedViewTabs, groupIds, coveringKeys)
}

/** The same without those of other workspaces, for going from tab to tab. */
export function viewTabsOfWorkspace(state: ShellState): string[] {
  return viewTabOrder(state).filter(key => {
    const selection = coveringKindOf(key)?.selection?.(key)
    return !selection || selection.workspaceId === state.selectedWorkspaceId
  })
}

export function activeViewTab(state: ShellState): string | undefined {
  return coveringKey(state) ?? activeGroup(state)?.id
}

/** Shows what a tab stands for, with the keyboard. */
export function selectViewTab(key: string): void {
  if (coveringKindOf(key)) showCoveringView(key)
  else selectWorkbenchGroup(key)
}

/** Does the same without the keyboard. */
export function showViewTab(key: string): void {
  if (coveringKindOf(key)) showCoveringView(key)
  else showWorkbenchGroup(key)
}

/** Puts a tab before or after another one. */
export function moveViewTab(key: string, targetKey: string, before: boolean): void {
  const state = shell.getState()
  const keys = viewTabOrder(state)
  const order = moveInViewTabOrder(keys, keys, key, targetKey, before)
  if (order === keys) return
  shell.setState({ arrangedViewTabs: order })
  // A group that is still to come stands last.
  const placeOf = ({ id }: WorkbenchGroup) => (order.includes(id) ? order.indexOf(id) : order.length)
  updateWorkbench(layout => ({
    ...layout,
    groups: layout.groups.toSorted((a, b) => placeOf(a) - placeOf(b)),
  }))
}
