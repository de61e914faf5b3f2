import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { findTabWithPane } from '../../../domain/workspaces/snapshot-lookups'
import { tabsInScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { leafKindOf, leafTitle } from '../../model/views/view-kinds'

/** Names all that a group shows, the terminals of one session tab together. */
export function viewTabTitle(state: ShellState, { root }: WorkbenchGroup): string {
  return [...new Set(workbenchLeafIds(root).map(leafId => leafTitle(state, leafId)))].join(' · ')
}

/** The session tab with terminals in the group. The menu is about it. */
export function viewTabOwner(state: ShellState, { root }: WorkbenchGroup): SessionTab | undefined {
  return findTabWithPane(tabsInScope(state), workbenchLeafIds(root))
}

export function isPreviewTab(state: ShellState, { root }: WorkbenchGroup): boolean {
  return !root.branch && leafKindOf(state, root.paneId)?.isPreview?.(state, root.paneId) === true
}
