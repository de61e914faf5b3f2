import { shallow } from 'zustand/vanilla/shallow'
import type { WorkbenchLayout } from '../../../domain/workbench/layout'
import { reconcileWorkbench } from '../../../domain/workbench/reconcile'
import { t } from '../../../locales/i18n'
import { tabsInScope } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { refreshSnapshot } from '../state/snapshot'
import { stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'
import { SharedWorkbench, type ShownWorkbench } from './shared-workbench'

/** The layout of the workspace that the window shows. The page's state holds a copy, for drawing. */
let workbench: SharedWorkbench
let moveInProgress = false

/** Follows the shown workspace and its tabs, and stores what becomes of the layout. */
export function keepWorkbench(): () => void {
  workbench = new SharedWorkbench({
    read: readShownWorkbench,
    layoutChanged: () => shell.setState({ workbenchLayout: workbench.layout }),
    failed: failure => showErrorToast(t('app.errors.saveWorkbench'), failure),
    saveWorkbenchView: (...words) => quilfen.saveWorkbenchView(...words),
    refreshSnapshot,
  })
  return shell.subscribe(
    state => [state.snapshot, state.selectedWorkspaceId, isWritable(state)],
    () => workbench.refresh(),
    { equalityFn: shallow, fireImmediately: true },
  )
}

/** Shows and stores what the user arranged. False when that cannot be done now. */
export function updateWorkbench(layout: WorkbenchLayout): boolean {
  return workbench.update(layout)
}

/**
 * Does the same with a layout that the service's session tabs have to follow first. Only one such move runs at a
 * time.
 */
export async function moveInWorkbench(
  layout: WorkbenchLayout,
  moveTabs: () => Promise<unknown>,
): Promise<boolean> {
  if (moveInProgress || !isWritable(shell.getState())) return false
  const isStillShown = stillShown('workspace')
  moveInProgress = true
  try {
    await moveTabs()
    if (!isStillShown()) return false
    return workbench.update(reconcileWorkbench(layout, tabsInScope(shell.getState()), []))
  } finally {
    moveInProgress = false
    workbench.refresh()
  }
}

function readShownWorkbench(): ShownWorkbench {
  const state = shell.getState()
  return {
    snapshot: state.snapshot,
    workspaceId: state.selectedWorkspaceId,
    auxiliaryItems: [],
    writable: isWritable(state),
    moveInProgress,
  }
}

function isWritable({ connectionState, serviceIdentity, snapshot }: ShellState): boolean {
  return connectionState === 'connected' && serviceIdentity?.serviceId === snapshot?.serviceId
}
