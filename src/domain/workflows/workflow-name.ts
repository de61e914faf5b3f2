/** Holds for the names of workflows, which are those of their files, and for the ids of their nodes. */
export function isWorkflowName(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9][A-Za-z0-9_-]{0,63}$/.test(value)
}
