/*
 * Ties the name of each reply body to the type of its decoded value, for the compiler alone:
 * nothing here exists at run time or checks a value. Larger bodies take their types from the
 * domain, while small ones are written in place or share the two interfaces at the end. An entry
 * that differs from the schema therefore still compiles, and the two have to be changed together.
 */
import type { AgentHistoryListing } from '../../domain/agents/agent-history'
import type { AgentIntegrationStatus } from '../../domain/agents/agent-integration'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import type {
  CodeSearchResult,
  DirectoryListing,
  FileContent,
  FileSearchResult,
  ResolvedFileEntry,
  SaveFileResult,
} from '../../domain/files/file-records'
import type {
  GitDiffListing,
  GitFileDiff,
  GitHistoryListing,
  GitWorktreeListing,
} from '../../domain/git/git-records'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { SystemDetails, SystemMetrics } from '../../domain/machines/system-records'
import type { ControlLease } from '../../domain/terminals/control-lease'
import type { TerminalPathResolution } from '../../domain/terminals/terminal-requests'
import type { UsageSnapshot } from '../../domain/usage/usage-records'
import type {
  ClosePaneConfirmation,
  CloseSessionTabConfirmation,
  CloseWorkspaceConfirmation,
} from '../../domain/workspaces/closing'
import type { ServiceSnapshot, SessionTab, Workspace } from '../../domain/workspaces/snapshot'
import type { WorkspaceDirectory } from '../../domain/workspaces/workspace-directory'

/** What the replies carry, as the schema decodes it: numbers of 64 bits are decimal texts. Grids have types of their own. */
export interface ReplyBodies {
  snapshot: ServiceSnapshot
  workspace: Workspace
  workspaceDirectory: WorkspaceDirectory
  closeWorkspaceConfirmation: CloseWorkspaceConfirmation
  sessionTab: SessionTab
  closeSessionTabConfirmation: CloseSessionTabConfirmation
  closePaneConfirmation: ClosePaneConfirmation
  controlLease: ControlLease
  droppedFileFolder: { path: string }
  terminalPathResolution: TerminalPathResolution
  fileEntry: ResolvedFileEntry
  directoryListing: DirectoryListing
  fileSearchResult: FileSearchResult
  codeSearchResult: CodeSearchResult
  fileContent: FileContent
  fileChunk: FileChunk
  fileDownload: FileTransfer
  fileDownloadChunk: FileChunk
  fileUpload: FileTransfer
  saveFileResult: SaveFileResult
  gitDiffListing: GitDiffListing
  gitFileDiff: GitFileDiff
  gitWorktreeListing: GitWorktreeListing
  gitHistoryListing: GitHistoryListing
  browserAutomationJson: string
  browserReviewJson: string
  /**
   * The size is a decimal text: Number is exact only up to 2^53 - 1, BigInt beyond that as well.
   */
  browserProfileSnapshotChunk: { totalSize: string; revision: string; content: Uint8Array }
  systemMetrics: SystemMetrics
  systemDetails: SystemDetails
  usageSnapshot: UsageSnapshot
  listeningPorts: { ports: number[] }
  notificationJson: string
  workflowJson: string
  agentHistoryListing: AgentHistoryListing
  codexNoDaemonSupport: { supported: boolean }
  agentSettings: AgentSettings
  agentIntegrationStatus: AgentIntegrationStatus
  serviceSettings: ServiceSettings
}

/**
 * Serves two kinds of reply. The offset has to be converted before it is compared or added to,
 * since as texts "10" sorts before "9". The end has a flag of its own, so the type allows a last
 * chunk with bytes as well as one without.
 */
interface FileChunk {
  offset: string
  content: Uint8Array
  eof: boolean
}

/**
 * Answers downloads and uploads alike. The size is a decimal text here too, so adding to it would
 * join digits.
 */
interface FileTransfer {
  token: string
  size: string
}
