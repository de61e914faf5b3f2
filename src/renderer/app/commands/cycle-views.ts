/*
 * Moves the selection to a neighbouring view tab or workspace, or to a view tab by its position.
 * Each function reads the state at the moment of the call and selects nothing when there is no
 * target or the target is already selected.
 */
import { cyclicNeighbour } from '../../../domain/cyclic-neighbour'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { t } from '../../../locales/i18n'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { shell } from '../../model/state/shell-store'
import { activeViewTab, selectViewTab, viewTabsOfWorkspace } from '../../model/views/view-tabs'
import { showNavigationHUD } from './navigation-hud'

type Step = 1 | -1

/** Goes to the view tab beside the present one, and from the last one to the first. */
export function cycleViewTab(step: Step): void {
  const state = shell.getState()
  const current = activeViewTab(state) ?? null
  // `cyclicNeighbour` goes by objects with an `id`, so the bare keys are wrapped.
  const next = cyclicNeighbour(
    viewTabsOfWorkspace(state).map(id => ({ id })),
    current,
    step,
  )
  if (next && next.id !== current) selectViewTab(next.id)
}

/**
 * Counts from zero. A position past the last tab does nothing, such as index 8 with three tabs
 * open.
 */
export function selectViewTabAt(index: number): void {
  const key = viewTabsOfWorkspace(shell.getState())[index]
  if (key) selectViewTab(key)
}

export function cycleWorkspace(step: Step): void {
  const { snapshot, selectedWorkspaceId } = shell.getState()
  // Before there is a snapshot the list is empty, and the check below ends the call.
  const next = cyclicNeighbour(snapshot?.workspaces ?? [], selectedWorkspaceId, step)
  if (!next || next.id === selectedWorkspaceId) return
  selectWorkspace(next.id)
  showNavigationHUD(t('app.hud.workspace'), workspaceName(next))
}
