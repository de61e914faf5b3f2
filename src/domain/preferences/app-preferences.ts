import {
  DEFAULT_LAUNCH_AGENT_MENUS,
  DEFAULT_LAUNCH_COMMANDS,
  type LaunchAgent,
  type LaunchAgentMenus,
} from '../agents/launch-agents'
import { DEFAULT_LANGUAGE, type LanguageCode } from '../localization/languages'
import { DEFAULT_KEYBINDINGS, type Keybindings } from '../shortcuts/command-registry'
import { AUTO_QUOTA_AGENT, type QuotaPeriod } from '../usage/quota-choice'
import { MONO_FONT_OPTIONS, UI_FONT_OPTIONS } from './preference-options'

/** What the user has chosen on this device. The core keeps the record, and every page holds a copy. */
export interface AppPreferences {
  language: LanguageCode
  /** The saved server that a window showed last, or null for this computer. */
  lastActiveConnectionId: string | null
  leftSidebarOpen: boolean
  fileSidebarOpen: boolean
  leftSidebarWidth: number
  fileSidebarWidth: number
  fileSidebarSection: 'files' | 'diffs' | 'history'
  liveAgentMonitorEnabled: boolean
  /** "local" for this computer, else ids of saved servers. */
  liveAgentMonitorMachineIds: string[]
  liveAgentMonitorDisplayMode: 'activity' | 'summary'
  terminalCompletionAlarms: boolean
  agentCompletionAlarms: boolean
  agentAttentionAlarms: boolean
  quillfenNotifications: boolean
  alarmSound: boolean
  alarmDelivery: 'background-only' | 'always'
  colorTheme: 'system' | 'light' | 'dark'
  appScale: number
  uiFontFamily: string
  uiFontSize: number
  editorFontFamily: string
  editorFontSize: number
  /** A multiple of the font size, as is the terminal's. */
  editorLineHeight: number
  terminalFontFamily: string
  terminalFontSize: number
  terminalLineHeight: number
  terminalScrollSpeed: number
  /** Which default of the scroll speed was in force when the record was written. */
  terminalScrollSpeedRevision: number
  terminalCursorStyle: 'block' | 'bar' | 'underline'
  fileLinkAction: 'quillfen' | 'default-app'
  /** Whether localhost addresses that a remote machine shows are reached through that machine. */
  routeRemoteLocalhostLinks: boolean
  agentLinkDestination: 'ask' | 'quillfen' | 'external'
  browserHomepage: string
  browserSetupCompleted: boolean
  codexDaemonPromptDismissed: boolean
  documentViewMode: 'source' | 'preview'
  /** An agent's kind, or "auto". */
  quotaIndicatorAgent: string
  quotaIndicatorPeriods: QuotaPeriod[]
  quotaIndicatorValue: 'used' | 'remaining'
  quotaIndicatorVisible: boolean
  transcriptionLanguage: string
  transcriptionMicrophoneId: string
  transcriptionVocabulary: string
  keybindings: Keybindings
  /** Owned by the connected machine's service, whose values pages lay over the record. */
  agentResumeCommands: Record<LaunchAgent, string>
  /** Owned by the connected machine's service, too. */
  skillDiscoveryPaths: SkillDiscoveryPaths
  quickAskAgent: LaunchAgent
  launchAgentMenus: Record<LaunchAgent, LaunchAgentMenus>
}

/** What is to change, of keyboard shortcuts also single ones. */
export type PreferenceChanges = Partial<Omit<AppPreferences, 'keybindings'>> & {
  keybindings?: Partial<Keybindings>
}

export interface SkillDiscoveryPaths {
  codex: string[]
  'claude-code': string[]
  agy: string[]
}

/** The default of records that were written before the scroll speed had a revision. */
export const LEGACY_DEFAULT_TERMINAL_SCROLL_SPEED = 0.5
export const TERMINAL_SCROLL_SPEED_REVISION = 1

/** Hand out copies only: this object is shared. */
export const DEFAULT_APP_PREFERENCES: AppPreferences = {
  language: DEFAULT_LANGUAGE,
  lastActiveConnectionId: null,
  leftSidebarOpen: true,
  fileSidebarOpen: true,
  leftSidebarWidth: 286,
  fileSidebarWidth: 300,
  fileSidebarSection: 'files',
  liveAgentMonitorEnabled: false,
  liveAgentMonitorMachineIds: ['local'],
  liveAgentMonitorDisplayMode: 'activity',
  terminalCompletionAlarms: true,
  agentCompletionAlarms: true,
  agentAttentionAlarms: true,
  quillfenNotifications: true,
  alarmSound: true,
  alarmDelivery: 'background-only',
  colorTheme: 'system',
  appScale: 1,
  uiFontFamily: UI_FONT_OPTIONS[0].value,
  uiFontSize: 13,
  editorFontFamily: MONO_FONT_OPTIONS[0].value,
  editorFontSize: 13,
  editorLineHeight: 1.5,
  terminalFontFamily: MONO_FONT_OPTIONS[0].value,
  terminalFontSize: 13,
  terminalLineHeight: 1.2,
  terminalScrollSpeed: 1,
  terminalScrollSpeedRevision: TERMINAL_SCROLL_SPEED_REVISION,
  terminalCursorStyle: 'bar',
  fileLinkAction: 'quillfen',
  routeRemoteLocalhostLinks: true,
  agentLinkDestination: 'ask',
  browserHomepage: 'https://duckduckgo.com/',
  browserSetupCompleted: false,
  codexDaemonPromptDismissed: false,
  documentViewMode: 'source',
  quotaIndicatorAgent: AUTO_QUOTA_AGENT,
  quotaIndicatorPeriods: ['session', 'week'],
  quotaIndicatorValue: 'used',
  quotaIndicatorVisible: true,
  transcriptionLanguage: 'auto',
  transcriptionMicrophoneId: 'default',
  transcriptionVocabulary: '',
  keybindings: DEFAULT_KEYBINDINGS,
  agentResumeCommands: DEFAULT_LAUNCH_COMMANDS,
  skillDiscoveryPaths: { codex: [], 'claude-code': [], agy: [] },
  quickAskAgent: 'claude-code',
  launchAgentMenus: DEFAULT_LAUNCH_AGENT_MENUS,
}
