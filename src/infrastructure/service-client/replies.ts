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
import { soundSnapshot, soundTab, soundWorkspace } from './sound-snapshot'
import type { DecodedTerminalSnapshot } from './terminal-grid'

/** A reply as the schema decodes it. At most one of the bodies is there. */
export interface Reply extends Partial<ReplyBodies> {
  requestId: string
  error: { code: string; message: string } | null
}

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
  terminalSnapshot: DecodedTerminalSnapshot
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

interface FileChunk {
  offset: string
  content: Uint8Array
  eof: boolean
}

interface FileTransfer {
  token: string
  size: string
}

/** The reply with its records as everybody may rely on them. */
export function soundReply(reply: Reply): Reply {
  const { snapshot, workspace, sessionTab } = reply
  if (snapshot) return { ...reply, snapshot: soundSnapshot(snapshot) }
  if (workspace) return { ...reply, workspace: soundWorkspace(workspace) }
  return sessionTab ? { ...reply, sessionTab: soundTab(sessionTab) } : reply
}

export function responseBody<Key extends keyof ReplyBodies>(reply: Reply, key: Key): ReplyBodies[Key] {
  const body = reply[key] as ReplyBodies[Key] | undefined
  if (body === undefined) throw new Error(`Service response is missing ${key}.`)
  return body
}
