import type { Selection } from '../../../domain/workspaces/initial-selection'
import { expandWorkspaceSection } from '../../../domain/workspaces/rail-sections'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import {
  findPaneInSnapshot,
  findWorkspaceInSnapshot,
  type PaneLocation,
} from '../../../domain/workspaces/snapshot-lookups'
import { currentTab, viewScope } from '../state/selectors'
import type { FrontView, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { currentSelection, show, zoomedPaneId } from './front-view'
import { giveKeyboardToFront } from './leaf-keyboard'
import { changeLeftRailSections } from './left-rail-sections'

/** Shows a workspace with its first tab, or with the view in front that is no terminal and stood there last. */
export function selectWorkspace(workspaceId: string): void {
  const state = shell.getState()
  const workspace = findWorkspaceInSnapshot(state.snapshot, workspaceId)
  if (!workspace) return
  // Whoever chooses the shown one goes on there, whatever is still coming.
  if (workspaceId === state.selectedWorkspaceId) {
    giveKeyboardToFront()
    return
  }
  const history = state.viewHistoryByScope.get(viewScope({ ...state, selectedWorkspaceId: workspaceId }))
  const last = history?.at(-1)?.frontView
  selectTab(workspaceId, workspace.sessionTabs[0], last?.kind === 'zoomed-pane' ? undefined : last)
}

export function selectTemporaryTab(tab: SessionTab): void {
  selectTab(null, tab)
}

/** Makes a pane the selected one, wherever it is. Another pane's zoom ends, since it would hide this one. */
export function focusPane(paneId: string): void {
  const state = shell.getState()
  const found = findPaneInSnapshot(state.snapshot, paneId)
  if (found) showPane(found, zoomedPaneId(state) === paneId ? state.frontView : undefined)
}

/** The same for a pane that is chosen in the rail: its workspace stays unfolded, also when its agents have ended. */
export function choosePane(workspaceId: string, paneId: string): void {
  focusPane(paneId)
  changeLeftRailSections(expandWorkspaceSection(workspaceId))
}

/** Brings a pane in front from anywhere in the window. A zoom within its tab moves to it. */
export function revealPane(paneId: string): void {
  const state = shell.getState()
  const found = findPaneInSnapshot(state.snapshot, paneId)
  if (!found) return
  const isTabZoomed = zoomedPaneId(state) !== null && found.tab.id === state.selectedSessionTabId
  showPane(found, isTabZoomed ? { kind: 'zoomed-pane', paneId } : undefined)
  if (found.workspace) changeLeftRailSections(expandWorkspaceSection(found.workspace.id))
}

/** Shows one pane of the current tab alone, or all of them again. */
export function toggleZoom(paneId: string): void {
  const state = shell.getState()
  const selection = currentSelection(state)
  if (zoomedPaneId(state)) show(selection)
  else if (canZoom(state)) show({ ...selection, paneId }, { kind: 'zoomed-pane', paneId })
}

/** Only a pane among other terminals is zoomed. */
export function canZoom(state: ShellState): boolean {
  return (currentTab(state)?.panes.length ?? 0) > 1
}

function selectTab(workspaceId: string | null, tab: SessionTab | undefined, frontView?: FrontView): void {
  turnTo({ workspaceId, sessionTabId: tab?.id ?? null, paneId: tab?.panes[0]?.id ?? null }, frontView)
}

function showPane({ workspace, tab, pane }: PaneLocation, frontView?: FrontView): void {
  turnTo({ workspaceId: workspace?.id ?? null, sessionTabId: tab.id, paneId: pane.id }, frontView)
}

function turnTo(selection: Selection, frontView?: FrontView): void {
  show(selection, frontView)
  giveKeyboardToFront()
}
