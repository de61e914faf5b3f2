import type { AgentHistoryListing } from '../../domain/agents/agent-history'
import type { AgentIntegrationStatus } from '../../domain/agents/agent-integration'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import type {
  DetachPaneInput,
  MergeSessionTabInput,
  MovePaneInput,
  ReorderSessionTabInput,
  ReorderWorkspaceInput,
  ResizeSplitInput,
  SplitPaneInput,
} from '../../domain/channels/workspace-channels'
import type {
  CodeSearchResult,
  CodeSearchRule,
  FileContent,
  FileSearchResult,
  ResolvedFileEntry,
  SaveFileResult,
} from '../../domain/files/file-records'
import type { GitFileDiff, GitHistoryListing, GitWorktreeListing } from '../../domain/git/git-records'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { SystemDetails, SystemMetrics } from '../../domain/machines/system-records'
import type { ControlLease } from '../../domain/terminals/control-lease'
import type { InputMarker, PaneSize, TerminalPathResolution } from '../../domain/terminals/terminal-requests'
import type { UsageSnapshot } from '../../domain/usage/usage-records'
import type {
  ClosePaneConfirmation,
  CloseSessionTabConfirmation,
  CloseWorkspaceConfirmation,
} from '../../domain/workspaces/closing'
import type { ActiveView, ServiceSnapshot, SessionTab, Workspace } from '../../domain/workspaces/snapshot'
import type { WorkspaceDirectory } from '../../domain/workspaces/workspace-directory'
import type { SignInSlice } from '../browser/stored-sign-ins'
import type { Connection } from '../connections/connection'
import type { Chunk } from '../files/regular-file'

/** A record that is encoded already, as the keeper sends grids. It goes out without being read. */
export type Encoded = Uint8Array

interface AgentSession {
  provider: string
  sessionId: string
}

interface Size {
  rows: number
  columns: number
}

/**
 * Every request that this service answers, with what it answers. Bodies are as the schema decodes them: numbers of
 * 64 bits are decimal texts, and absent fields have their defaults.
 */
export interface Requests {
  getSnapshot(body: { afterEventSequence: string }): { snapshot: ServiceSnapshot }
  getServiceSettings(body: object): { serviceSettings: ServiceSettings }
  replaceServiceSettings(
    body: { expectedVersion: string } & Omit<ServiceSettings, 'version' | 'restartRequiredFields'>,
  ): { serviceSettings: ServiceSettings }
  getAgentSettings(body: object): { agentSettings: AgentSettings }
  replaceAgentSettings(body: { expectedVersion: string } & Omit<AgentSettings, 'version'>): {
    agentSettings: AgentSettings
  }

  createWorkspace(body: { rootPath: string; label: string } & Size): { workspace: Workspace }
  getWorkspaceDirectory(body: { workspaceId: string }): { workspaceDirectory: WorkspaceDirectory }
  reassignWorkspaceDirectory(body: { workspaceId: string; expectedRootPath: string; rootPath: string }): {
    workspace: Workspace
  }
  renameWorkspace(body: { workspaceId: string; label: string }): { workspace: Workspace }
  reorderWorkspace(body: ReorderWorkspaceInput): void
  prepareCloseWorkspace(body: { workspaceId: string }): {
    closeWorkspaceConfirmation: CloseWorkspaceConfirmation
  }
  closeWorkspace(body: { workspaceId: string; confirmationToken: string }): void
  setActiveView(body: ActiveView): void
  openBrowserReviewInUi(body: {
    workspaceId: string
    sessionTabId: string
    paneId: string
    url: string
    openNew: boolean
  }): void
  focusBrowserSession(body: { browserId: string }): void
  saveBrowserSession(body: { recordJson: string; expectedRevision: string }): { snapshot: ServiceSnapshot }
  saveBrowserProfiles(body: { recordJson: string; expectedRevision: string }): { snapshot: ServiceSnapshot }
  acquireBrowserProfile(body: { profileKey: string; clientId: string; clientName: string; mode: number }): {
    snapshot: ServiceSnapshot
  }
  releaseBrowserProfile(body: { profileKey: string; clientId: string }): { snapshot: ServiceSnapshot }
  readBrowserProfileSnapshot(body: { profileKey: string; clientId: string; offset: string }): {
    browserProfileSnapshotChunk: SignInSlice
  }
  writeBrowserProfileSnapshot(body: {
    profileKey: string
    clientId: string
    offset: string
    content: Uint8Array
    eof: boolean
  }): void
  getBrowserReview(body: { browserId: string; reviewRevision: string }): { browserReviewJson: string }
  browserAutomation(body: {
    operation: string
    browserId: string
    paneId: string
    controllerId: string
    commandId: string
    payloadJson: string
  }): { browserAutomationJson: string }
  saveWorkbenchView(body: { recordJson: string; expectedRevision: string }): { snapshot: ServiceSnapshot }

  createSessionTab(body: { workspaceId: string; workingDirectory: string } & Size): { sessionTab: SessionTab }
  createTemporaryTab(body: Size): { sessionTab: SessionTab }
  renameSessionTab(body: { sessionTabId: string; name: string }): { sessionTab: SessionTab }
  reorderSessionTab(body: ReorderSessionTabInput): void
  mergeSessionTab(body: MergeSessionTabInput): void
  prepareCloseSessionTab(body: { sessionTabId: string; expectedLayoutVersion: string }): {
    closeSessionTabConfirmation: CloseSessionTabConfirmation
  }
  closeSessionTab(body: {
    sessionTabId: string
    expectedLayoutVersion: string
    confirmationToken: string
  }): void

  splitPane(body: SplitPaneInput): { sessionTab: SessionTab }
  movePane(body: MovePaneInput): { sessionTab: SessionTab }
  detachPaneToTab(body: DetachPaneInput): void
  resizeSplit(body: ResizeSplitInput): { sessionTab: SessionTab }
  prepareClosePane(body: { paneId: string; expectedLayoutVersion: string }): {
    closePaneConfirmation: ClosePaneConfirmation
  }
  /** Without a tab when that went with its last pane. */
  closePane(body: { paneId: string; expectedLayoutVersion: string; confirmationToken: string }): {
    sessionTab?: SessionTab
  }

  acquireControl(body: { sessionTabId: string; takeOver: boolean }): { controlLease: ControlLease }
  releaseControl(body: { sessionTabId: string; leaseEpoch: string }): void
  terminalInput(body: {
    paneId: string
    leaseEpoch: string
    data: Uint8Array
    inputMarker: InputMarker | null
  }): void
  resizeTerminals(body: { sessionTabId: string; leaseEpoch: string; paneSizes: PaneSize[] }): {
    sessionTab: SessionTab
  }
  subscribeTerminal(body: { paneId: string }): { terminalSnapshot: Encoded }
  unsubscribeTerminal(body: { paneId: string }): void
  scrollTerminal(body: { paneId: string; deltaRows: string }): { terminalSnapshot: Encoded }
  configureTerminalAppearance(body: {
    paneId: string
    foreground: number
    background: number
    cursor: number
    dark: boolean
    defaultCursorStyle: string
  }): void
  pasteClipboardImage(body: { paneId: string; leaseEpoch: string; extension: string; data: Uint8Array }): void
  createDroppedFileFolder(body: object): { droppedFileFolder: { path: string } }
  resolveTerminalPath(body: { candidates: string[]; workingDirectory: string; preferredIndex: number }): {
    terminalPathResolution: TerminalPathResolution
  }

  statPath(body: { path: string }): { fileEntry: ResolvedFileEntry }
  listDirectory(body: { path: string }): { directoryListing: Encoded }
  searchFiles(body: { path: string; query: string; includeExcluded: boolean }): {
    fileSearchResult: FileSearchResult
  }
  searchCode(body: { root: string; word: string; rules: CodeSearchRule[] }): {
    codeSearchResult: CodeSearchResult
  }
  openFile(body: { path: string }): { fileContent: FileContent }
  readFileChunk(body: { path: string; revision: string; offset: string; maxBytes: number }): {
    fileChunk: Chunk
  }
  saveFile(body: { path: string; baseRevision: string; content: Uint8Array; confirmationToken: string }): {
    saveFileResult: SaveFileResult
  }
  createFile(body: { path: string }): void
  createDirectory(body: { path: string }): void
  moveFile(body: { sourcePath: string; destinationPath: string }): void
  copyFile(body: { sourcePath: string; destinationPath: string }): void
  deleteFile(body: { path: string }): void
  watchFile(body: { path: string }): void
  unwatchFile(body: { path: string }): void
  watchDirectory(body: { path: string }): void
  unwatchDirectory(body: { path: string }): void

  beginFileDownload(body: { path: string }): { fileDownload: { token: string; size: number } }
  readFileDownloadChunk(body: { token: string; offset: string; maxBytes: number }): {
    fileDownloadChunk: Chunk
  }
  beginFileUpload(body: { path: string; size: string; permissions: number }): {
    fileUpload: { token: string; size: string }
  }
  writeFileUploadChunk(body: { token: string; offset: string; content: Uint8Array; eof: boolean }): void
  cancelFileUpload(body: { token: string }): void

  listGitDiffs(body: { workspaceId: string; worktreePath: string }): { gitDiffListing: Encoded }
  openGitDiff(body: { workspaceId: string; worktreePath: string; path: string }): { gitFileDiff: GitFileDiff }
  listGitWorktrees(body: { workspaceId: string; includeChangeSummary: boolean }): {
    gitWorktreeListing: GitWorktreeListing
  }
  listGitHistory(body: { workspaceId: string; maxCommits: number }): { gitHistoryListing: GitHistoryListing }

  markAgentSeen(body: { paneId: string }): void
  notification(body: { action: string; argumentsJson: string }): { notificationJson: string }
  workflow(body: { action: string; argumentsJson: string }): { workflowJson: string }
  validateAgentCommand(body: { provider: string; command: string }): void
  checkCodexNoDaemon(body: { command: string }): { codexNoDaemonSupport: { supported: boolean } }
  getAgentIntegrationStatus(body: { provider: string }): { agentIntegrationStatus: AgentIntegrationStatus }
  setAgentIntegrationSkill(body: { provider: string; skill: string; installed: boolean }): {
    agentIntegrationStatus: AgentIntegrationStatus
  }
  listAgentHistory(body: { workspaceId: string; limit: number; scope: string; worktreePath: string }): {
    agentHistoryListing: AgentHistoryListing
  }
  resumeAgentSession(
    body: { targetWorkspaceId: string; workingDirectory: string; command: string } & AgentSession & Size,
  ): { sessionTab: SessionTab }
  unlinkAgentSession(body: { workspaceId: string } & AgentSession): void
  deleteAgentHistory(body: AgentSession): void
  getUsageSnapshot(body: { rangeDays: number; forceRefresh: boolean; refreshLimits: boolean }): {
    usageSnapshot: UsageSnapshot
  }
  getSystemMetrics(body: object): { systemMetrics: SystemMetrics }
  getSystemDetails(body: object): { systemDetails: SystemDetails }
  listListeningPorts(body: object): { listeningPorts: { ports: number[] } }
}

/** Who asks. A window keeps its attachment id over connections. */
export interface Caller {
  connection: Connection
  attachmentId: string
}

export type RequestHandlers = {
  [Name in keyof Requests]: (
    body: Parameters<Requests[Name]>[0],
    caller: Caller,
  ) => ReturnType<Requests[Name]> | Promise<ReturnType<Requests[Name]>>
}
