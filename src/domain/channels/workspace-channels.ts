/*
 * Gives signatures and channel names to the calls that create, rename, arrange and close
 * workspaces, session tabs and panes, and that save the workbench view. Changes to a layout send
 * along the version the caller expects. Closing takes two calls: a prepare call answers with a
 * confirmation, and the close call wants a token. Many calls answer with the changed tab or
 * workspace, while reordering, merging and detaching answer with nothing.
 */
import type { PaneSize } from '../terminals/terminal-requests'
import type { SharedWorkbenchView } from '../workbench/shared-view'
import type {
  ClosePaneConfirmation,
  CloseSessionTabConfirmation,
  CloseWorkspaceConfirmation,
} from '../workspaces/closing'
import type { ServiceSnapshot, SessionTab, SplitAxis, Workspace } from '../workspaces/snapshot'
import type { WorkspaceDirectory } from '../workspaces/workspace-directory'
import { request } from './channel'

export interface SplitPaneInput {
  paneId: string
  axis: SplitAxis
  expectedLayoutVersion: string
}

/**
 * The target is a node of the layout rather than a pane, and `axis` and `before` together tell on
 * which of its four sides the pane lands.
 */
export interface MovePaneInput {
  paneId: string
  targetNodeId: string
  axis: SplitAxis
  before: boolean
  expectedLayoutVersion: string
}

/**
 * The new place is told by a neighbour and a side, not by an index. In the order A, B, C, moving A
 * to the end names C with `before` false.
 */
export interface ReorderWorkspaceInput {
  workspaceId: string
  targetWorkspaceId: string
  before: boolean
}

export interface ReorderSessionTabInput {
  sessionTabId: string
  targetSessionTabId: string
  before: boolean
}

/**
 * There is no axis here, as the pane leaves its layout and lands beside a tab. The version is that
 * of a layout, not of the order of tabs.
 */
export interface DetachPaneInput {
  paneId: string
  targetSessionTabId: string
  before: boolean
  expectedLayoutVersion: string
}

/**
 * Two layouts change at once, so each has an expected version of its own. The target tab is not
 * named; only the node tells where the source goes.
 */
export interface MergeSessionTabInput {
  sourceSessionTabId: string
  targetNodeId: string
  axis: SplitAxis
  before: boolean
  expectedSourceLayoutVersion: string
  expectedTargetLayoutVersion: string
}

/**
 * Besides the ratio this carries the tab, lease epoch and pane sizes that `ResizeTerminalsInput`
 * has, so the split and its terminals can change in one call.
 */
export interface ResizeSplitInput {
  sessionTabId: string
  splitNodeId: string
  expectedLayoutVersion: string
  ratio: number
  leaseEpoch: string
  paneSizes: PaneSize[]
}

export const workspaceChannels = {
  createWorkspace: request<(rootPath: string, label: string) => Workspace>('workspace:create'),
  getWorkspaceDirectory: request<(workspaceId: string) => WorkspaceDirectory>('workspace:directory'),
  reassignWorkspaceDirectory: request<
    (workspaceId: string, expectedRootPath: string, rootPath: string) => Workspace
  >('workspace:reassign-directory'),
  renameWorkspace: request<(workspaceId: string, label: string) => Workspace>('workspace:rename'),
  reorderWorkspace: request<(input: ReorderWorkspaceInput) => void>('workspace:reorder'),
  prepareCloseWorkspace:
    request<(workspaceId: string) => CloseWorkspaceConfirmation>('workspace:prepare-close'),
  closeWorkspace: request<(workspaceId: string, token: string) => void>('workspace:close'),
  setActiveView:
    request<(workspaceId: string | null, sessionTabId: string, paneId: string) => void>('active-view:set'),
  createSessionTab: request<(workspaceId: string, workingDirectory: string) => SessionTab>('session:create'),
  createTemporaryTab: request<() => SessionTab>('temporary-session:create'),
  renameSessionTab: request<(sessionTabId: string, name: string) => SessionTab>('session:rename'),
  reorderSessionTab: request<(input: ReorderSessionTabInput) => void>('session:reorder'),
  mergeSessionTab: request<(input: MergeSessionTabInput) => void>('session:merge'),
  prepareCloseSessionTab:
    request<(sessionTabId: string, expectedLayoutVersion: string) => CloseSessionTabConfirmation>(
      'session:prepare-close',
    ),
  closeSessionTab:
    request<(sessionTabId: string, expectedLayoutVersion: string, token: string) => void>('session:close'),
  splitPane: request<(input: SplitPaneInput) => SessionTab>('pane:split'),
  movePane: request<(input: MovePaneInput) => SessionTab>('pane:move'),
  detachPaneToTab: request<(input: DetachPaneInput) => void>('pane:detach-to-tab'),
  prepareClosePane:
    request<(paneId: string, expectedLayoutVersion: string) => ClosePaneConfirmation>('pane:prepare-close'),
  closePane:
    request<(paneId: string, expectedLayoutVersion: string, token: string) => SessionTab | null>(
      'pane:close',
    ),
  resizeSplit: request<(input: ResizeSplitInput) => SessionTab>('split:resize'),
  /** Rejects when the page shows another service by now, or when the record has been changed elsewhere. */
  saveWorkbenchView:
    request<(serviceId: string, record: SharedWorkbenchView, expectedRevision: number) => ServiceSnapshot>(
      'workbench-view:save',
    ),
}
