import { cyclicNeighbour } from '../../../domain/cyclic-neighbour'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { t } from '../../../locales/i18n'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { activeGroup, selectWorkbenchGroup } from '../../model/selection/workbench-groups'
import { shell } from '../../model/state/shell-store'
import { showNavigationHUD } from './navigation-hud'

type Step = 1 | -1

/** Goes to the view tab beside the present one, and from the last one to the first. */
export function cycleViewTab(step: Step): void {
  const state = shell.getState()
  const current = activeGroup(state)
  const next = cyclicNeighbour(state.workbenchLayout.groups, current?.id ?? null, step)
  if (next && next.id !== current?.id) selectWorkbenchGroup(next.id)
}

export function selectViewTabAt(index: number): void {
  const group = shell.getState().workbenchLayout.groups[index]
  if (group) selectWorkbenchGroup(group.id)
}

export function cycleWorkspace(step: Step): void {
  const { snapshot, selectedWorkspaceId } = shell.getState()
  const next = cyclicNeighbour(snapshot?.workspaces ?? [], selectedWorkspaceId, step)
  if (!next || next.id === selectedWorkspaceId) return
  selectWorkspace(next.id)
  showNavigationHUD(t('app.hud.workspace'), workspaceName(next))
}
