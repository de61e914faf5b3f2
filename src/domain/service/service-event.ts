/*
 * Describes what a client hears from a service, as one union told apart by `kind`. Larger payloads
 * have interfaces of their own, which the union joins with their `kind` and `sequence`.
 * `disconnected` alone has no `sequence`, so code must narrow by `kind` before it reads one.
 */
import type { ServiceNotification } from '../notifications/service-notification'
import type { TerminalFrame } from '../terminals/grid'

/**
 * Sequences are strings, as is `durationMs` below. Comparing them as they are goes character by
 * character, which puts "10" before "9".
 */
export type TerminalFrameEvent = { kind: 'terminalFrame'; sequence: string } & TerminalFrame

/** What a service tells its clients unasked. `disconnected` is made by the client itself. */
export type ServiceEvent =
  | TerminalFrameEvent
  | { kind: 'terminalExited'; sequence: string; paneId: string; exitCode: number }
  | {
      kind: 'terminalTaskCompleted'
      sequence: string
      paneId: string
      terminalId: string
      command: string
      durationMs: string
    }
  | { kind: 'stateChanged'; sequence: string; reason: string }
  | { kind: 'notification'; sequence: string; notification: ServiceNotification }
  | { kind: 'controlLeaseChanged'; sequence: string; sessionTabId: string }
  | { kind: 'fileChanged'; sequence: string; path: string; revision: string; deleted: boolean }
  | { kind: 'directoryChanged'; sequence: string; path: string }
  | { kind: 'fileOpenRequested'; sequence: string; workspaceId: string; path: string; paneId: string }
  | ({ kind: 'browserReviewRequested'; sequence: string } & BrowserReviewRequest)
  | ({ kind: 'changeReviewRequested'; sequence: string } & ChangeReviewRequest)
  | ({ kind: 'terminalReviewRequested'; sequence: string } & TerminalReviewRequest)
  | { kind: 'disconnected'; reason: string }

/** An event, and the machine whose service has told it. */
export interface MachineEvent {
  /**
   * Needed beside the event because the review requests, for example, name a workspace and a pane
   * but no machine.
   */
  machineId: string
  event: ServiceEvent
}

/**
 * Like the other requests, has no `kind` itself: the union adds it, and a conflicting one here
 * would make that member impossible.
 */
export interface BrowserReviewRequest {
  browserId: string
  workspaceId: string
  sessionTabId: string
  paneId: string
  url: string
  openNew: boolean
}

export interface ChangeReviewRequest {
  workspaceId: string
  sessionTabId: string
  paneId: string
  title: string
  summary: string
  files: ReviewedFile[]
}

export interface ReviewedFile {
  worktreePath: string
  relativePath: string
  changes: ReviewedChange[]
}

export interface ReviewedChange {
  startLine: number
  endLine: number
  summary: string
}

/**
 * Names two places, the owner's tab and pane and the review's, which must not be swapped: all are
 * plain strings, so the compiler wouldn't notice.
 */
export interface TerminalReviewRequest {
  workspaceId: string
  ownerSessionTabId: string
  ownerPaneId: string
  reviewSessionTabId: string
  reviewPaneId: string
  initialExecutable: string
  initialArguments: string[]
  initialShellScript: string
}
