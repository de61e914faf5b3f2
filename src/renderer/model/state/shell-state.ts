import type { AgentSettings } from '../../../domain/agents/agent-settings'
import type { GitHistoryListing, GitWorktreeListing } from '../../../domain/git/git-records'
import type { ServiceIdentity } from '../../../domain/machines/connecting'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { type AppPreferences, DEFAULT_APP_PREFERENCES } from '../../../domain/preferences/app-preferences'
import type { LanguageOnboarding } from '../../../domain/preferences/onboarding'
import type { ControlLease } from '../../../domain/terminals/control-lease'
import type { PaneSize } from '../../../domain/terminals/terminal-requests'
import type { SystemToast } from '../../../domain/toasts/system-toast'
import type { WorkbenchLayout } from '../../../domain/workbench/layout'
import type { WorkbenchPlacement } from '../../../domain/workbench/split-tree'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import type { LeftRailSections } from '../../../domain/workspaces/rail-sections'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'

/**
 * What the model knows, in one record. What only one feature reads is in a `featureStore` of that feature.
 * What can be computed from other fields is a function in `selectors.ts`, not a field.
 */
export interface ShellState
  extends ConnectionFields,
    SelectionFields,
    LeaseFields,
    WorkbenchFields,
    FolderFields,
    PreferenceFields,
    StartupFields {
  /** The shown notices, newest first. */
  toasts: readonly SystemToast[]
}

export type ConnectionState = 'connecting' | 'reconnecting' | 'connected' | 'disconnected' | 'failed'

interface ConnectionFields {
  connectionState: ConnectionState
  /** The shown machine's saved profile, null for this computer. */
  activeConnectionId: string | null
  machineDisplayName: string | null
  /** The profile being connected while the page keeps showing its present machine. */
  switchingConnectionId: string | null
  serviceIdentity: ServiceIdentity | null
  connectionFailureReason: string | null
  /** The user has asked for a machine, and the attempt has not ended. Automatic ones wait meanwhile. */
  userIsConnecting: boolean
  /** Automatic attempts since the last success or the user's last own attempt. */
  reconnectAttempt: number
  connectionProfiles: readonly ConnectionProfile[]
  profilesLoaded: boolean
}

interface SelectionFields {
  snapshot: ServiceSnapshot | null
  /** Null for the temporary tabs. */
  selectedWorkspaceId: string | null
  selectedSessionTabId: string | null
  selectedPaneId: string | null
  frontView: FrontView
  /** Revealing a pane unfolds its workspace. */
  leftRailSections: LeftRailSections
}

/** What the workbench shows in front: one thing at a time. */
export type FrontView =
  /** The active group's views side by side, with the keyboard in the selected pane. */
  | { kind: 'split-tree' }
  /** One pane of the group alone. */
  | { kind: 'zoomed-pane'; paneId: string }
  /** The views of a group side by side, with the keyboard in one that is no terminal. */
  | { kind: 'leaf'; leafId: string }
  | { kind: 'covering'; key: string }

/** What stands in front, with what is selected among the terminals. */
export interface Place {
  selection: Selection
  frontView: FrontView
}

interface LeaseFields {
  /** The last lease answer for the shown tab. */
  currentLease: TabLease | null
  /** The last size reported for each pane. */
  paneSizes: ReadonlyMap<string, PaneSize>
}

export interface TabLease {
  tabId: string
  lease: ControlLease
}

interface WorkbenchFields {
  /** The shown workspace's layout. */
  workbenchLayout: WorkbenchLayout
  /** What is being dragged through the workbench. */
  workbenchDrag: WorkbenchDrag | null
  /** The visited views of each view scope, the latest last. */
  viewHistoryByScope: ReadonlyMap<string, readonly Place[]>
  /** The keys of the view tabs as the user has last arranged them. */
  arrangedViewTabs: readonly string[]
  /** The leaf that was last in front in each group, by `groupKey`. */
  groupLastLeaf: ReadonlyMap<string, string>
  /** Ratios of splits whose divider is being dragged. */
  splitRatioPreviews: ReadonlyMap<string, number>
}

/** A group, or one leaf of it, with the place where it would land now. */
export interface WorkbenchDrag {
  groupId: string
  /** Null while the whole group is dragged. */
  leafId: string | null
  hoveredTab: HoveredTab | null
  /** The group whose canvas takes the drop. */
  targetGroupId: string | null
  /** The node to dock against. */
  targetId: string | null
  placement: WorkbenchPlacement | null
  /** The group that was in front before the drag brought another one there. */
  returnGroupId: string | null
}

/** The tab under a drag. Its sides stand for the places beside it, its middle for its group. */
export interface HoveredTab {
  groupId: string
  part: 'before' | 'middle' | 'after'
}

/** What is known about the folders of workspaces. The maps are by `folderKey`. */
interface FolderFields {
  /** The last workspace whose folder was not there. */
  missingFolder: MissingFolder | null
  /** Null when the last attempt to read them has failed. */
  worktreesByFolder: ReadonlyMap<string, GitWorktreeListing | null>
  /** What that failure said. */
  worktreesErrorByFolder: ReadonlyMap<string, string | null>
  gitHistoryByFolder: ReadonlyMap<string, GitHistoryListing | null>
  /** The worktree that the user has chosen to look into. */
  chosenWorktreeByFolder: ReadonlyMap<string, string>
}

interface MissingFolder {
  folderKey: string
  /** The user is being asked what to do. */
  isPromptOpen: boolean
}

interface PreferenceFields {
  /** The core's record as it holds on the shown machine. */
  preferences: AppPreferences
  /** Also true when reading them has failed. */
  preferencesLoaded: boolean
  /** The last ones read, which are laid over every record of preferences. */
  agentSettings: AgentSettings | null
  /** The theme in force, also when the preference follows the system. */
  theme: 'light' | 'dark'
  /** The installed font from which terminals take the symbols of prompts, as CSS names it. Null until one is found. */
  symbolFont: string | null
  windowWidth: number
}

interface StartupFields {
  /** The launch screen covers the window until it is hidden. */
  launchPhase: 'visible' | 'leaving' | 'hidden'
  initialConnectionSettled: boolean
  languageOnboarding: LanguageOnboarding | null
}

/**
 * What a machine has told, and where the user was on it. It is replaced as a whole when another machine is shown: only
 * what names its machine may outlast that.
 */
export function initialMachineState() {
  return {
    serviceIdentity: null,
    snapshot: null,
    selectedWorkspaceId: null,
    selectedSessionTabId: null,
    selectedPaneId: null,
    frontView: { kind: 'split-tree' },
    currentLease: null,
    workbenchDrag: null,
    splitRatioPreviews: new Map(),
    missingFolder: null,
    worktreesByFolder: new Map(),
    worktreesErrorByFolder: new Map(),
    gitHistoryByFolder: new Map(),
    agentSettings: null,
  } satisfies Partial<ShellState>
}

export function initialShellState(): ShellState {
  return {
    ...initialMachineState(),
    connectionState: 'connecting',
    activeConnectionId: null,
    machineDisplayName: null,
    switchingConnectionId: null,
    connectionFailureReason: null,
    userIsConnecting: false,
    reconnectAttempt: 0,
    connectionProfiles: [],
    profilesLoaded: false,
    paneSizes: new Map(),
    leftRailSections: { collapsedWorkspaceIds: [], expandedWorkspaceIds: [] },
    workbenchLayout: { groups: [], items: [], serviceTrees: {} },
    viewHistoryByScope: new Map(),
    arrangedViewTabs: [],
    groupLastLeaf: new Map(),
    chosenWorktreeByFolder: new Map(),
    preferences: DEFAULT_APP_PREFERENCES,
    preferencesLoaded: false,
    theme: 'dark',
    symbolFont: null,
    windowWidth: 1280,
    launchPhase: 'visible',
    initialConnectionSettled: false,
    languageOnboarding: null,
    toasts: [],
  }
}
