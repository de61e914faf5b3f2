/** Whether nothing has been done with the application yet. */
export function isFirstRunState({ workspaceCount, serverCount }: FirstRunCounts): boolean {
  return workspaceCount === 0 && serverCount === 0
}

interface FirstRunCounts {
  workspaceCount: number
  /** Of the saved ones, to which this computer does not belong. */
  serverCount: number
}
