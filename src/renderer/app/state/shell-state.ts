import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import type { ServiceIdentity } from '../../../domain/machines/connecting'
import { type AppPreferences, DEFAULT_APP_PREFERENCES } from '../../../domain/preferences/app-preferences'
import type { ControlLease } from '../../../domain/terminals/control-lease'
import type { PaneSize } from '../../../domain/terminals/terminal-requests'
import type { ViewRef } from '../../../domain/workspaces/view-history'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'

/**
 * Everything that the main window's page knows, in one record. Features add their fields here, grouped as below.
 * What can be computed from other fields is a function in `selectors.ts`, not a field.
 */
export interface ShellState
  extends ConnectionFields,
    SelectionFields,
    LeaseFields,
    WorkbenchFields,
    PreferenceFields,
    StartupFields {}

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
  connectionSwitchFailure: ConnectionSwitchFailure | null
  pendingServiceUpdate: ServiceUpdateDetails | null
  serviceUpdateInProgress: ServiceUpdateProgress | null
  /** Automatic attempts since the last success or the user's last own attempt. */
  reconnectAttempt: number
  connectionProfiles: readonly ConnectionProfile[]
  profilesLoaded: boolean
}

export interface ConnectionSwitchFailure {
  failedMachineName: string
  previousMachineName: string
  message: string
}

export interface ServiceUpdateProgress {
  machineName: string
  currentVersion: string | null
  targetVersion: string
}

export interface ServiceUpdateDetails extends ServiceUpdateProgress {
  temporaryRuntimeMigrationRequired: boolean
}

interface SelectionFields {
  snapshot: ServiceSnapshot | null
  /** Null for the temporary tabs. */
  selectedWorkspaceId: string | null
  selectedSessionTabId: string | null
  selectedPaneId: string | null
  /** The pane shown alone in its tab. */
  zoomedPaneId: string | null
  gitGraphOpen: boolean
}

interface LeaseFields {
  /** The last lease answer for the shown tab. */
  currentLease: TabLease | null
  /** The lease that this window has to give back when it leaves the tab. */
  ownedLease: TabLease | null
  /** The last size reported for each pane. */
  paneSizes: ReadonlyMap<string, PaneSize>
}

export interface TabLease {
  tabId: string
  lease: ControlLease
}

interface WorkbenchFields {
  /** The visited views of each view scope, the latest last. */
  viewHistoryByScope: ReadonlyMap<string, readonly ViewRef[]>
  /** The view tabs in the user's order. */
  viewTabOrder: readonly string[]
  /** Ratios of splits whose divider is being dragged. */
  splitRatioPreviews: ReadonlyMap<string, number>
}

interface PreferenceFields {
  preferences: AppPreferences
  preferencesLoaded: boolean
  /** The theme in force, also when the preference follows the system. */
  theme: 'light' | 'dark'
  windowWidth: number
}

interface StartupFields {
  initialConnectionSettled: boolean
  languageOnboarding: { pending: boolean; suggested: string } | null
}

export function initialShellState(): ShellState {
  return {
    connectionState: 'connecting',
    activeConnectionId: null,
    machineDisplayName: null,
    switchingConnectionId: null,
    serviceIdentity: null,
    connectionFailureReason: null,
    connectionSwitchFailure: null,
    pendingServiceUpdate: null,
    serviceUpdateInProgress: null,
    reconnectAttempt: 0,
    connectionProfiles: [],
    profilesLoaded: false,
    snapshot: null,
    selectedWorkspaceId: null,
    selectedSessionTabId: null,
    selectedPaneId: null,
    zoomedPaneId: null,
    gitGraphOpen: false,
    currentLease: null,
    ownedLease: null,
    paneSizes: new Map(),
    viewHistoryByScope: new Map(),
    viewTabOrder: [],
    splitRatioPreviews: new Map(),
    preferences: DEFAULT_APP_PREFERENCES,
    preferencesLoaded: false,
    theme: 'dark',
    windowWidth: 1280,
    initialConnectionSettled: false,
    languageOnboarding: null,
  }
}
