/*
 * Fills the settings dialog with the panel of the tab that the target names. The table is a
 * `Record` over `SettingsTab`, so a tab added to that type without a panel here does not compile.
 * Its elements are created once, when the module loads, but creating an element does not run its
 * component: a panel starts to work only when the dialog renders it. Two panels get what lies
 * outside their own feature as props, a way into agent management and the list of app commands.
 */
import type { ReactNode } from 'react'
import type { SettingsTarget } from '../../../domain/settings/settings-index'
import type { SettingsTab } from '../../../domain/settings/settings-pages'
import { agentManagement } from '../../features/agents/management/agent-management'
import { BrowserSettings } from '../../features/settings/browser/browser-settings'
import { SettingsDialog } from '../../features/settings/settings-dialog'
import { AlarmSettings } from '../../features/settings/tabs/alarm-settings'
import { AppearanceSettings } from '../../features/settings/tabs/appearance-settings'
import { ApplicationSettings } from '../../features/settings/tabs/application-settings'
import { ConnectionSettings } from '../../features/settings/tabs/connection-settings'
import { CustomizationSettings } from '../../features/settings/tabs/customization-settings'
import { PathSettings } from '../../features/settings/tabs/path-settings'
import { ShortcutSettings } from '../../features/settings/tabs/shortcut-settings'
import { TerminalSettings } from '../../features/settings/tabs/terminal-settings'
import { TranscribeSettings } from '../../features/voice/transcribe-settings'
import { appCommandList } from '../commands/app-command-list'

/** What each tab shows. A feature that draws settings of its own puts them here, and their ids into the index. */
const PANELS: Record<SettingsTab, ReactNode> = {
  appearance: <AppearanceSettings />,
  customization: <CustomizationSettings onOpenAgentLaunch={() => agentManagement.open('resume')} />,
  terminal: <TerminalSettings />,
  browser: <BrowserSettings />,
  transcribe: <TranscribeSettings />,
  paths: <PathSettings />,
  alarms: <AlarmSettings />,
  shortcuts: <ShortcutSettings listCommands={appCommandList} />,
  connections: <ConnectionSettings />,
  application: <ApplicationSettings />,
}

/**
 * A target with the tab `paths` puts `PathSettings` into the dialog, which also gets the whole
 * target.
 */
export function SettingsWithPanels({ target }: { target: SettingsTarget }) {
  return <SettingsDialog target={target}>{PANELS[target.tab]}</SettingsDialog>
}
