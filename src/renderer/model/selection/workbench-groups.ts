import { shallow } from 'zustand/vanilla/shallow'
import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import { findTabWithPane } from '../../../domain/workspaces/snapshot-lookups'
import { currentTab, tabsInScope, viewScope } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { leafItem, leafKindOf } from '../views/view-kinds'
import { currentSelection, frontLeafId, show } from './front-view'
import { giveKeyboardToFront } from './leaf-keyboard'

/** The group that the window shows: with the front leaf, else with terminals of the current tab, else the first. */
export function activeGroup(state: ShellState): WorkbenchGroup | undefined {
  const { groups } = state.workbenchLayout
  const withAny = (leafIds: readonly (string | null)[]) =>
    groups.find(({ root }) => workbenchLeafIds(root).some(id => leafIds.includes(id)))
  const paneIds = currentTab(state)?.panes.map(({ id }) => id) ?? []
  return withAny([frontLeafId(state)]) ?? withAny(paneIds) ?? groups[0]
}

/** Shows a group and gives it the keyboard: the wanted leaf, else the one that was in front there last. */
export function selectWorkbenchGroup(groupId: string, leafId?: string): void {
  showWorkbenchGroup(groupId, leafId)
  const state = shell.getState()
  const shownLeafId = frontLeafId(state)
  if (!shownLeafId) return
  leafKindOf(state, shownLeafId)?.visit?.(shownLeafId)
  giveKeyboardToFront()
}

/** Does the same without the keyboard, for a look during a drag. */
export function showWorkbenchGroup(groupId: string, leafId?: string): void {
  const state = shell.getState()
  const group = state.workbenchLayout.groups.find(({ id }) => id === groupId)
  if (!group) return
  showLeaf(workbenchLeafIds(group.root).find(id => id === leafId) ?? groupFrontLeafId(state, group))
}

/** Brings a leaf of the shown layout in front, with its group. */
export function showLeaf(leafId: string): void {
  const state = shell.getState()
  const item = leafItem(state, leafId)
  if (!item) return
  const selection = selectionBeside(state, leafId)
  if (item.kind === 'terminal') show({ ...selection, paneId: leafId })
  else show(selection, { kind: 'leaf', leafId })
}

/** Does the same for a leaf that the user has turned to, which is a preview no more. */
export function focusWorkbenchLeaf(leafId: string): void {
  leafKindOf(shell.getState(), leafId)?.pin?.(leafId)
  if (frontLeafId(shell.getState()) !== leafId) showLeaf(leafId)
  giveKeyboardToFront()
}

/** The selection with the session tab whose terminals stand in the leaf's group, if any do. */
export function selectionBeside(state: ShellState, leafId: string): Selection {
  const selection = currentSelection(state)
  const group = groupWithLeaf(state, leafId)
  const tab = group && findTabWithPane(tabsInScope(state), workbenchLeafIds(group.root))
  if (!tab || tab.id === selection.sessionTabId) return selection
  return { ...selection, sessionTabId: tab.id, paneId: tab.panes[0]!.id }
}

export function groupWithLeaf({ workbenchLayout }: ShellState, leafId: string): WorkbenchGroup | undefined {
  return workbenchLayout.groups.find(({ root }) => workbenchLeafIds(root).includes(leafId))
}

/** The leaf that a group would show in front. */
export function groupFrontLeafId(state: ShellState, { id, root }: WorkbenchGroup): string {
  const leafIds = workbenchLeafIds(root)
  const remembered = state.groupLastLeaf.get(groupKey(state, id))
  return leafIds.find(leafId => leafId === remembered) ?? leafIds[0]!
}

/** Remembers for each group which of its leaves was in front last. */
export function keepGroupMemory(): () => void {
  return shell.subscribe(
    state => [viewScope(state), activeGroup(state)?.id, frontLeafId(state)],
    () => {
      const state = shell.getState()
      const group = activeGroup(state)
      const leafId = frontLeafId(state)
      if (!group || !leafId || !workbenchLeafIds(group.root).includes(leafId)) return
      shell.setState({ groupLastLeaf: new Map(state.groupLastLeaf).set(groupKey(state, group.id), leafId) })
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}

/** Groups of different workspaces can have the same id. */
function groupKey(state: ShellState, groupId: string): string {
  return `${viewScope(state)}\0${groupId}`
}
