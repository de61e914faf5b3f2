import { shallow } from 'zustand/vanilla/shallow'
import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { findTabWithPane } from '../../../domain/workspaces/snapshot-lookups'
import { currentTab, tabsInScope, viewScope } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { show } from './front-view'
import { giveKeyboardTo } from './pane-keyboard'

/** The leaf of the workbench's layout that is in front. */
export function frontLeafId({ frontView, selectedPaneId }: ShellState): string | null {
  switch (frontView.kind) {
    case 'split-tree':
    case 'zoomed-pane':
      return selectedPaneId
  }
}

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
  const shownLeafId = frontLeafId(shell.getState())
  if (shownLeafId) giveKeyboardTo(shownLeafId)
}

/** Does the same without the keyboard, for a look during a drag. */
export function showWorkbenchGroup(groupId: string, leafId?: string): void {
  const state = shell.getState()
  const group = state.workbenchLayout.groups.find(({ id }) => id === groupId)
  if (!group) return
  const leafIds = workbenchLeafIds(group.root)
  const remembered = state.groupLastLeaf.get(groupKey(state, groupId))
  const paneId = [leafId, remembered].find(id => id !== undefined && leafIds.includes(id)) ?? leafIds[0]
  const tab = paneId && findTabWithPane(tabsInScope(state), [paneId])
  if (tab) show({ workspaceId: state.selectedWorkspaceId, sessionTabId: tab.id, paneId })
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
