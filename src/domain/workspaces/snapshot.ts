import type { Agent } from '../agents/agent'

/** Everything the service of one machine holds. Numbers of 64 bits are decimal texts throughout. */
export interface ServiceSnapshot {
  serviceId: string
  workspaces: Workspace[]
  temporaryTabs: SessionTab[]
  activeView: ActiveView | null
  activeBrowserId: string
  workbenchViewsJson: string[]
  browserSessionsJson: string[]
  browserProfilesJson: string
  browserProfileLeasesJson: string
  browserContinuationUnavailable: string
  connectionAttempts: ConnectionAttempt[]
}

export interface Workspace {
  id: string
  label: string
  rootPath: string
  sessionTabs: SessionTab[]
}

export interface SessionTab {
  id: string
  /** Empty for the temporary tabs, which belong to the machine. */
  workspaceId: string
  name: string
  customName: string
  workingDirectory: string
  appKind: string
  layoutVersion: string
  root: SplitNode | null
  panes: Pane[]
}

/** A leaf holds one pane, a branch two nodes. A leaf's id is not its pane's id. */
export type SplitNode = SplitLeaf | SplitBranchNode

export interface SplitLeaf {
  id: string
  paneId: string
  branch?: undefined
}

export interface SplitBranchNode {
  id: string
  branch: SplitBranch
  paneId?: undefined
}

export interface SplitBranch {
  axis: SplitAxis
  /** The first node's share. */
  ratio: number
  first: SplitNode
  second: SplitNode
}

export type SplitAxis = 'RIGHT' | 'DOWN'

export interface Pane {
  id: string
  title: string
  rows: number
  columns: number
  exited: boolean
  restorationIssue: string
  cwd: string
  agent: Agent | null
}

export interface ActiveView {
  workspaceId: string
  sessionTabId: string
  paneId: string
}

export interface ConnectionAttempt {
  id: string
  deviceName: string
  deviceId: string
  clientVersion: string
  attemptedAtUnixMs: string
  active: boolean
  accepted: boolean
  rejectionReason: string
}
