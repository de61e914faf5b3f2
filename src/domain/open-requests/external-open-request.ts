/** Something that the system, or a command line, wants this application to open. */
export type ExternalOpenRequest = ExternalBrowserRequest | ExternalWorkspaceRequest

export interface ExternalBrowserRequest {
  id: string
  kind: 'browser'
  url: string
}

export interface ExternalWorkspaceRequest {
  id: string
  kind: 'workspace'
  /** On this computer. */
  rootPath: string
  /** The file to open in the workspace, null when its folder was meant. */
  filePath: string | null
}
