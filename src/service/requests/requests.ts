/*
 * Declares the contract between clients and the service in types alone. `Requests` pairs the name
 * of a request with its body and its reply, and `RequestHandlers` derives from it what has to be
 * implemented, adding the caller and leave to answer later. `answerRequests` looks a handler up by
 * that same name and encodes whatever it returns as the response, so a name here must match the
 * schema's. Several requests work in sequence: one hands out a token, lease or version that a
 * later one brings back.
 */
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
import type { CodeSearchRule } from '../../domain/files/file-records'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { InputMarker, PaneSize } from '../../domain/terminals/terminal-requests'
import type { ActiveView } from '../../domain/workspaces/snapshot'
import type { ReplyBodies } from '../../infrastructure/wire/reply-bodies'
import type { Connection } from '../connections/connection'

/** A record that is encoded already, as the keeper sends grids. It goes out without being read. */
export type Encoded = Uint8Array

/**
 * The reply keeps its field name: `Answer<'workspace'>` is an object with the single member
 * `workspace`, which tells the encoder which kind of response it is.
 */
type Answer<Name extends keyof ReplyBodies> = Pick<ReplyBodies, Name>

/**
 * A session is named by both fields together, in resuming, unlinking and deleting alike.
 */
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
  getSnapshot(body: { afterEventSequence: string }): Answer<'snapshot'>
  getServiceSettings(body: object): Answer<'serviceSettings'>
  /**
   * The body is the whole set of settings, not a patch. A field that the client leaves out arrives
   * as its default, and the handler cannot tell that from a deliberate choice.
   */
  replaceServiceSettings(
    body: { expectedVersion: string } & Omit<ServiceSettings, 'version' | 'restartRequiredFields'>,
  ): Answer<'serviceSettings'>
  getAgentSettings(body: object): Answer<'agentSettings'>
  replaceAgentSettings(
    body: { expectedVersion: string } & Omit<AgentSettings, 'version'>,
  ): Answer<'agentSettings'>

  /**
   * This and the other requests in `LAYOUT_CHANGES` take their turn within a connection. A new
   * request that changes the layout has to be added to that set too, or it may overtake an earlier
   * change.
   */
  createWorkspace(body: { rootPath: string; label: string } & Size): Answer<'workspace'>
  getWorkspaceDirectory(body: { workspaceId: string }): Answer<'workspaceDirectory'>
  reassignWorkspaceDirectory(body: {
    workspaceId: string
    expectedRootPath: string
    rootPath: string
  }): Answer<'workspace'>
  renameWorkspace(body: { workspaceId: string; label: string }): Answer<'workspace'>
  /**
   * A request with `void` is answered all the same: the client gets a response with its request id
   * and no body, and so learns that the change is done.
   */
  reorderWorkspace(body: ReorderWorkspaceInput): void
  /**
   * Closing takes two steps: this gives the confirmation whose token `closeWorkspace` then brings
   * back. Tokens from `Confirmations` last 10 minutes and are spent by the first attempt, even one
   * for the wrong subject.
   */
  prepareCloseWorkspace(body: { workspaceId: string }): Answer<'closeWorkspaceConfirmation'>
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
  saveBrowserSession(body: { recordJson: string; expectedRevision: string }): Answer<'snapshot'>
  saveBrowserProfiles(body: { recordJson: string; expectedRevision: string }): Answer<'snapshot'>
  acquireBrowserProfile(body: {
    profileKey: string
    clientId: string
    clientName: string
    mode: number
  }): Answer<'snapshot'>
  releaseBrowserProfile(body: { profileKey: string; clientId: string }): Answer<'snapshot'>
  /**
   * The offset is a decimal text and must be made a number before any sum: `'10' + 5` would be
   * `'105'`.
   */
  readBrowserProfileSnapshot(body: {
    profileKey: string
    clientId: string
    offset: string
  }): Answer<'browserProfileSnapshotChunk'>
  /**
   * Content comes in pieces, and `eof` marks the last one, as no total size is given.
   */
  writeBrowserProfileSnapshot(body: {
    profileKey: string
    clientId: string
    offset: string
    content: Uint8Array
    eof: boolean
  }): void
  getBrowserReview(body: { browserId: string; reviewRevision: string }): Answer<'browserReviewJson'>
  browserAutomation(body: {
    operation: string
    browserId: string
    paneId: string
    controllerId: string
    commandId: string
    payloadJson: string
  }): Answer<'browserAutomationJson'>
  saveWorkbenchView(body: { recordJson: string; expectedRevision: string }): Answer<'snapshot'>

  createSessionTab(body: { workspaceId: string; workingDirectory: string } & Size): Answer<'sessionTab'>
  /**
   * Only a size is given, so the handler has to choose the place and the working directory itself.
   */
  createTemporaryTab(body: Size): Answer<'sessionTab'>
  renameSessionTab(body: { sessionTabId: string; name: string }): Answer<'sessionTab'>
  reorderSessionTab(body: ReorderSessionTabInput): void
  mergeSessionTab(body: MergeSessionTabInput): void
  /**
   * The layout version is sent here and again on closing, so a change between the two steps can be
   * noticed and refused with `staleLayout`.
   */
  prepareCloseSessionTab(body: {
    sessionTabId: string
    expectedLayoutVersion: string
  }): Answer<'closeSessionTabConfirmation'>
  closeSessionTab(body: {
    sessionTabId: string
    expectedLayoutVersion: string
    confirmationToken: string
  }): void

  splitPane(body: SplitPaneInput): Answer<'sessionTab'>
  movePane(body: MovePaneInput): Answer<'sessionTab'>
  detachPaneToTab(body: DetachPaneInput): void
  resizeSplit(body: ResizeSplitInput): Answer<'sessionTab'>
  prepareClosePane(body: { paneId: string; expectedLayoutVersion: string }): Answer<'closePaneConfirmation'>
  /** Without a tab when that went with its last pane. */
  closePane(body: {
    paneId: string
    expectedLayoutVersion: string
    confirmationToken: string
  }): Partial<Answer<'sessionTab'>>

  /**
   * Control is leased for a whole tab, and its epoch comes back with input, resizing and pasted
   * images. Input and images name only a pane, so their handlers must find the tab that it belongs
   * to.
   */
  acquireControl(body: { sessionTabId: string; takeOver: boolean }): Answer<'controlLease'>
  releaseControl(body: { sessionTabId: string; leaseEpoch: string }): void
  terminalInput(body: {
    paneId: string
    leaseEpoch: string
    data: Uint8Array
    /**
     * Null when the client sent no marker; there is no default record to fall back on.
     */
    inputMarker: InputMarker | null
  }): void
  resizeTerminals(body: {
    sessionTabId: string
    leaseEpoch: string
    paneSizes: PaneSize[]
  }): Answer<'sessionTab'>
  /**
   * The snapshot is passed on as encoded bytes, so a handler cannot look into it or change it
   * without decoding it first.
   */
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
  createDroppedFileFolder(body: object): Answer<'droppedFileFolder'>
  resolveTerminalPath(body: {
    candidates: string[]
    workingDirectory: string
    preferredIndex: number
  }): Answer<'terminalPathResolution'>

  statPath(body: { path: string }): Answer<'fileEntry'>
  /**
   * An `Encoded` reply may be built with `encodeInTurns`, which lets other work run after every
   * 100 entries: 250 entries make three such pieces.
   */
  listDirectory(body: { path: string }): { directoryListing: Encoded }
  searchFiles(body: { path: string; query: string; includeExcluded: boolean }): Answer<'fileSearchResult'>
  searchCode(body: { root: string; word: string; rules: CodeSearchRule[] }): Answer<'codeSearchResult'>
  openFile(body: { path: string; maxBytes: number }): Answer<'fileContent'>
  /**
   * Large files are read in pieces because a reply above `MAX_PAYLOAD_LENGTH` is not sent but
   * refused with `replyTooLarge`. The revision lets the handler notice that the file has changed
   * between two pieces.
   */
  readFileChunk(body: {
    path: string
    revision: string
    offset: string
    maxBytes: number
  }): Answer<'fileChunk'>
  saveFile(body: {
    path: string
    baseRevision: string
    content: Uint8Array
    confirmationToken: string
  }): Answer<'saveFileResult'>
  createFile(body: { path: string }): void
  createDirectory(body: { path: string }): void
  /**
   * With `waitsForCopy` the answer may take 29.5 minutes; without it the client gets a timeout
   * after 25 s.
   */
  moveFile(body: { sourcePath: string; destinationPath: string; waitsForCopy: boolean }): void
  /**
   * Copying and deleting have the 29.5 minutes without asking, as they may walk whole trees.
   */
  copyFile(body: { sourcePath: string; destinationPath: string }): void
  deleteFile(body: { path: string }): void
  /**
   * The body does not say who watches, so the handler learns that from the caller alone.
   */
  watchFile(body: { path: string }): void
  unwatchFile(body: { path: string }): void
  watchDirectory(body: { path: string }): void
  unwatchDirectory(body: { path: string }): void

  beginFileDownload(body: { path: string }): Answer<'fileDownload'>
  readFileDownloadChunk(body: {
    token: string
    offset: string
    maxBytes: number
  }): Answer<'fileDownloadChunk'>
  /**
   * The size and permissions are stated once, at the start. The pieces that follow carry only the
   * token, their offset and the content.
   */
  beginFileUpload(body: { path: string; size: string; permissions: number }): Answer<'fileUpload'>
  writeFileUploadChunk(body: { token: string; offset: string; content: Uint8Array; eof: boolean }): void
  cancelFileUpload(body: { token: string }): void

  listGitDiffs(body: { workspaceId: string; worktreePath: string }): { gitDiffListing: Encoded }
  openGitDiff(body: { workspaceId: string; worktreePath: string; path: string }): Answer<'gitFileDiff'>
  listGitWorktrees(body: { workspaceId: string; includeChangeSummary: boolean }): Answer<'gitWorktreeListing'>
  listGitHistory(body: { workspaceId: string; maxCommits: number }): Answer<'gitHistoryListing'>

  markAgentSeen(body: { paneId: string }): void
  /**
   * The action is free text and its arguments are JSON within a text, so neither the schema nor
   * the compiler checks them. The handler has to parse them and refuse what it does not know.
   */
  notification(body: { action: string; argumentsJson: string }): Answer<'notificationJson'>
  workflow(body: { action: string; argumentsJson: string }): Answer<'workflowJson'>
  /**
   * There is no verdict in the reply: an empty answer means that the command is accepted, and a
   * refusal has to be thrown.
   */
  validateAgentCommand(body: { provider: string; command: string }): void
  checkCodexNoDaemon(body: { command: string }): Answer<'codexNoDaemonSupport'>
  getAgentIntegrationStatus(body: { provider: string }): Answer<'agentIntegrationStatus'>
  setAgentIntegrationSkill(body: {
    provider: string
    skill: string
    installed: boolean
  }): Answer<'agentIntegrationStatus'>
  listAgentHistory(body: {
    workspaceId: string
    limit: number
    scope: string
    worktreePath: string
  }): Answer<'agentHistoryListing'>
  /**
   * This opens a tab as well, so it waits its turn among the layout changes.
   */
  resumeAgentSession(
    body: { targetWorkspaceId: string; workingDirectory: string; command: string } & AgentSession & Size,
  ): Answer<'sessionTab'>
  unlinkAgentSession(body: { workspaceId: string } & AgentSession): void
  deleteAgentHistory(body: AgentSession): void
  /**
   * Only `forceRefresh` extends the time for an answer, from 25 s to 4.5 minutes; `refreshLimits`
   * alone does not.
   */
  getUsageSnapshot(body: {
    rangeDays: number
    forceRefresh: boolean
    refreshLimits: boolean
  }): Answer<'usageSnapshot'>
  getSystemMetrics(body: object): Answer<'systemMetrics'>
  getSystemDetails(body: object): Answer<'systemDetails'>
  listListeningPorts(body: object): Answer<'listeningPorts'>
}

/** Who asks. A window keeps its attachment id over connections. */
export interface Caller {
  /**
   * This is another one after a reconnect, so state that should survive that belongs under the
   * attachment id.
   */
  connection: Connection
  attachmentId: string
}

/**
 * A group of handlers can be checked with `satisfies Partial<RequestHandlers>`, while the object
 * given to `answerRequests` needs them all. They must be its own properties, because inherited
 * methods are not found. A plain result is sent at once, a promise when it settles or its time is
 * up.
 */
export type RequestHandlers = {
  [Name in keyof Requests]: (
    body: Parameters<Requests[Name]>[0],
    caller: Caller,
  ) => ReturnType<Requests[Name]> | Promise<ReturnType<Requests[Name]>>
}
