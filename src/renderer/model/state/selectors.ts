import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import {
  EMPTY_TEMPORARY_TABS,
  findWorkspaceInSnapshot,
  scopeTabs,
} from '../../../domain/workspaces/snapshot-lookups'
import {
  isScopeOfMachine,
  viewScopeKey,
  workflowScopeKey,
  workspaceOfScope,
} from '../../../domain/workspaces/view-scope'
import { t } from '../../../locales/i18n'
import type { ShellState } from './shell-state'

/** What follows from the page's state. Each works as a selector for `useShell`, too. */

export const LOCAL_MACHINE_ID = 'local'

export function machineId({ activeConnectionId }: ShellState): string {
  return activeConnectionId ?? LOCAL_MACHINE_ID
}

export function connectedServiceId({ connectionState, serviceIdentity }: ShellState): string | null {
  return connectionState === 'connected' ? (serviceIdentity?.serviceId ?? null) : null
}

/** Names the connected service, as this device reaches it. */
export function machineViewKey(state: ShellState): string | null {
  const serviceId = connectedServiceId(state)
  return serviceId === null ? null : `${serviceId}:${machineId(state)}`
}

export function isRemoteMachine({ activeConnectionId }: ShellState): boolean {
  return activeConnectionId !== null
}

export function machineName({ machineDisplayName }: ShellState): string {
  return machineDisplayName ?? t('common.labels.thisMac')
}

/** Connected, and the snapshot is that of the connected service. */
export function isSnapshotCurrent({ connectionState, serviceIdentity, snapshot }: ShellState): boolean {
  return connectionState === 'connected' && serviceIdentity?.serviceId === snapshot?.serviceId
}

/** Whether the shown machine no longer has the workspace. False as long as nobody knows. */
export function isScopeClosed(state: ShellState, scope: string): boolean {
  const { snapshot } = state
  const machine = machineId(state)
  if (!snapshot || !isSnapshotCurrent(state) || !isScopeOfMachine(scope, machine)) return false
  if (scope === workflowScopeKey(machine)) return false
  return scopeTabs(snapshot, workspaceOfScope(scope)) === undefined
}

export function selectedWorkspace({ snapshot, selectedWorkspaceId }: ShellState): Workspace | undefined {
  return findWorkspaceInSnapshot(snapshot, selectedWorkspaceId)
}

/** The workspace that a view scope names, unless it is gone or the window shows another machine. */
export function workspaceIn(state: ShellState, scope: string): Workspace | undefined {
  if (!isScopeOfMachine(scope, machineId(state))) return undefined
  return findWorkspaceInSnapshot(state.snapshot, workspaceOfScope(scope))
}

/** The tab that the window shows, whose terminals, lease and sizes everything else works on. */
export function currentTab(state: ShellState): SessionTab | undefined {
  const tabs = [...(state.snapshot?.temporaryTabs ?? []), ...(selectedWorkspace(state)?.sessionTabs ?? [])]
  return tabs.find(({ id }) => id === state.selectedSessionTabId)
}

/** The tabs beside the current one: the selected workspace's, or without one the temporary tabs. */
export function tabsInScope({ snapshot, selectedWorkspaceId }: ShellState): readonly SessionTab[] {
  return (snapshot && scopeTabs(snapshot, selectedWorkspaceId)) ?? EMPTY_TEMPORARY_TABS
}

/**
 * Keys what the page knows about a workspace's folder. Another folder begins with nothing known, also that of a copied
 * machine, whose workspaces have the same ids.
 */
export function folderKey(state: ShellState, { id, rootPath }: Workspace): string {
  return `${viewScopeKey(machineId(state), id)}\0${rootPath}`
}

/** Keys what the page remembers for each workspace of each machine, such as the visited views. */
export function viewScope(state: ShellState): string {
  return viewScopeKey(machineId(state), state.selectedWorkspaceId)
}
