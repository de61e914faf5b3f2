import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { findTabWithPane } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { tabsInScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'

/** Names all that a group shows, the terminals of one session tab together. */
export function viewTabTitle(state: ShellState, group: WorkbenchGroup): string {
  const names = workbenchLeafIds(group.root).map(
    paneId => findOwner(state, [paneId])?.name ?? t('app.labels.terminal'),
  )
  return [...new Set(names)].join(' · ')
}

/** The first session tab with terminals in the group. It gives the icon, and the menu is about it. */
export function viewTabOwner(state: ShellState, group: WorkbenchGroup): SessionTab | undefined {
  return findOwner(state, workbenchLeafIds(group.root))
}

function findOwner(state: ShellState, paneIds: readonly string[]): SessionTab | undefined {
  return findTabWithPane(tabsInScope(state), paneIds)
}
