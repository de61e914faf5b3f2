const NO_WORKSPACE = 'external'

/** Names one workspace of one machine, or with null its temporary tabs. The journal of unsaved text stores it. */
export function viewScopeKey(machineId: string, workspaceId: string | null): string {
  return `${machineId}:${workspaceId ?? NO_WORKSPACE}`
}

/** Names what belongs to a machine's workflows. No view has it. */
export function workflowScopeKey(machineId: string): string {
  return `${machineId}:workflows`
}

export function isScopeOfMachine(scope: string, machineId: string): boolean {
  return scope.startsWith(`${machineId}:`)
}

export function workspaceOfScope(scope: string): string | null {
  const name = scope.slice(scope.lastIndexOf(':') + 1)
  return name === NO_WORKSPACE ? null : name
}
