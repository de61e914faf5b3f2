export interface WorkspaceDirectory {
  rootPath: string
  available: boolean
}
