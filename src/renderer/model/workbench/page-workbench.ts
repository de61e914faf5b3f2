import { shallow } from 'zustand/vanilla/shallow'
import type { WorkbenchItem, WorkbenchLayout } from '../../../domain/workbench/layout'
import { reconcileWorkbench } from '../../../domain/workbench/reconcile'
import { t } from '../../../locales/i18n'
import { isSnapshotCurrent, machineId, tabsInScope } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { refreshSnapshot } from '../state/snapshot'
import { stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'
import { viewKinds } from '../views/view-kinds'
import {
  type LayoutTransform,
  SharedWorkbench,
  type ShownWorkbench,
  type StoredWorkbench,
} from './shared-workbench'

/** The layout of the workspace that the window shows. The page's state holds a copy, for drawing. */
let workbench: SharedWorkbench
/** The last move that session tabs follow, with the layout that it leads to. */
let lastMove: { coming: WorkbenchLayout; isStillShown(): boolean } | undefined
const waitingTransforms = new Map<string, LayoutTransform[]>()

/** Follows the shown workspace and its tabs, and stores what becomes of the layout. */
export function keepWorkbench(): () => void {
  workbench = new SharedWorkbench({
    read: readShownWorkbench,
    layoutChanged: () => shell.setState({ workbenchLayout: workbench.layout }),
    saveEnded: () => shell.setState({}),
    failed: failure => showErrorToast(t('app.errors.saveWorkbench'), failure),
    saveWorkbenchView: (...words) => quilfen.saveWorkbenchView(...words),
    refreshSnapshot,
  })
  return shell.subscribe(
    state => [
      state.snapshot,
      state.selectedWorkspaceId,
      connectedMachine(state),
      isWritable(state),
      ...auxiliaryItems(state).map(({ id }) => id),
    ],
    () => {
      applyWaitingTransforms()
      workbench.refresh()
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}

/** What the service holds for the shown workspace. It tells the leaf kinds what to open. */
export function storedWorkbench({ snapshot, selectedWorkspaceId }: ShellState): StoredWorkbench {
  return workbench.stored(snapshot, selectedWorkspaceId)
}

/** Carries a change of files over to all layouts of a machine: now, or when the window is next connected to it. */
export function transformDocuments(machine: string, transform: LayoutTransform): void {
  if (connectedMachine(shell.getState()) === machine) {
    changeComing(transform)
    workbench.transformDocuments(transform)
  } else waitingTransforms.set(machine, [...(waitingTransforms.get(machine) ?? []), transform])
}

function applyWaitingTransforms(): void {
  const machine = connectedMachine(shell.getState())
  const waiting = machine && waitingTransforms.get(machine)
  if (!waiting) return
  waitingTransforms.delete(machine)
  workbench.transformDocuments(
    stored => waiting.reduce((layout, transform) => transform(layout), stored),
    'stored',
  )
}

function connectedMachine(state: ShellState): string | undefined {
  return isSnapshotCurrent(state) ? machineId(state) : undefined
}

/** Shows and stores what the user arranged. False when that cannot be done now. */
export function updateWorkbench(change: LayoutTransform): boolean {
  changeComing(change)
  return workbench.update(change(shell.getState().workbenchLayout))
}

/** For an arrangement that could not be stored. */
export function explainHold(): void {
  for (const kind of viewKinds().leaves) kind.explainHold?.()
}

/**
 * Does the same with a layout that the service's session tabs have to follow first. Only one such move runs at a
 * time, and what the user arranges meanwhile holds.
 */
export async function moveInWorkbench(
  layout: WorkbenchLayout,
  moveTabs: () => Promise<unknown>,
): Promise<boolean> {
  if (runningMove()) return false
  if (!isWritable(shell.getState())) {
    explainHold()
    return false
  }
  const move = { coming: layout, isStillShown: stillShown('workspace') }
  lastMove = move
  try {
    await moveTabs()
    if (!move.isStillShown()) return false
    return workbench.update(inStep(move.coming))
  } finally {
    if (lastMove === move) lastMove = undefined
    workbench.refresh()
  }
}

/** No other workspace waits for it: its machine may not answer for half a minute. */
function runningMove() {
  return lastMove?.isStillShown() ? lastMove : undefined
}

function changeComing(change: LayoutTransform): void {
  const move = runningMove()
  if (move) move.coming = change(move.coming)
}

/** The layout in step with the session tabs. */
function inStep(layout: WorkbenchLayout): WorkbenchLayout {
  const items = layout.items.filter(({ kind }) => kind !== 'terminal')
  return reconcileWorkbench(layout, tabsInScope(shell.getState()), items)
}

function readShownWorkbench(): ShownWorkbench {
  const state = shell.getState()
  return {
    snapshot: state.snapshot,
    workspaceId: state.selectedWorkspaceId,
    auxiliaryItems: auxiliaryItems(state),
    writable: isWritable(state),
    moveInProgress: runningMove() !== undefined,
  }
}

function auxiliaryItems(state: ShellState): WorkbenchItem[] {
  return viewKinds().leaves.flatMap(kind => kind.items?.(state) ?? [])
}

function isWritable(state: ShellState): boolean {
  return isSnapshotCurrent(state) && viewKinds().leaves.every(kind => kind.isRestored?.(state) ?? true)
}
