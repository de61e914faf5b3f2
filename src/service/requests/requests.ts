import type { AgentHistoryListing } from '../../domain/agents/agent-history'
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
import type { FileEntry } from '../../domain/files/file-records'
import type { GitHistoryListing, GitWorktreeListing } from '../../domain/git/git-records'
import type { ServiceSettings } from '../../domain/machines/service-settings'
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
import type { Connection } from '../connections/connection'

/** A record that is encoded already, as the keeper sends grids. It goes out without being read. */
export type Encoded = Uint8Array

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
  focusBrowserSession(body: { browserId: string }): void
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

  statPath(body: { path: string }): { fileEntry: FileEntry }
  listDirectory(body: { path: string }): { directoryListing: Encoded }
  createDirectory(body: { path: string }): void
  listGitWorktrees(body: { workspaceId: string; includeChangeSummary: boolean }): {
    gitWorktreeListing: GitWorktreeListing
  }
  listGitHistory(body: { workspaceId: string; maxCommits: number }): { gitHistoryListing: GitHistoryListing }

  notification(body: { action: string; argumentsJson: string }): { notificationJson: string }
  workflow(body: { action: string; argumentsJson: string }): { workflowJson: string }
  validateAgentCommand(body: { provider: string; command: string }): undefined
  checkCodexNoDaemon(body: { command: string }): { codexNoDaemonSupport: { supported: boolean } }
  listAgentHistory(body: object): { agentHistoryListing: AgentHistoryListing }
  getUsageSnapshot(body: object): { usageSnapshot: UsageSnapshot }
}

/** Requests of the schema that wait to be built. */
export const NOT_BUILT = [
  'searchFiles',
  'searchCode',
  'openFile',
  'readFileChunk',
  'beginFileDownload',
  'readFileDownloadChunk',
  'beginFileUpload',
  'writeFileUploadChunk',
  'cancelFileUpload',
  'saveFile',
  'createFile',
  'moveFile',
  'copyFile',
  'deleteFile',
  'watchFile',
  'unwatchFile',
  'watchDirectory',
  'unwatchDirectory',
  'listGitDiffs',
  'openGitDiff',

  'openBrowserReviewInUi',
  'browserAutomation',
  'saveBrowserSession',
  'saveBrowserProfiles',
  'acquireBrowserProfile',
  'releaseBrowserProfile',
  'readBrowserProfileSnapshot',
  'writeBrowserProfileSnapshot',
  'getBrowserReview',

  'resumeAgentSession',
  'unlinkAgentSession',
  'deleteAgentHistory',
  'markAgentSeen',
  'getAgentIntegrationStatus',
  'setAgentIntegrationSkill',

  'getSystemMetrics',
  'getSystemDetails',
  'listListeningPorts',
] as const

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
