import { startWindowLocalization } from '../../localization/start-window-localization'
import { keepAgentNames } from '../agents/agent-names'
import { dispatchAppCommands } from '../commands/dispatch-app-commands'
import { routeServiceEvent } from '../events/route-service-event'
import { keepRepository } from '../git/load-repository'
import { languageChosen, loadLanguageOnboarding } from '../language/language-question'
import { keepPageLook } from '../look/page-look'
import { connectToSavedMachine } from '../machines/connect-machine'
import { loadConnectionProfiles } from '../machines/connection-profiles'
import { keepReconnecting } from '../machines/keep-reconnecting'
import { keepPanes } from '../panes/keep-panes'
import { followZoomRequests } from '../preferences/appearance-zoom'
import { followPreferences } from '../preferences/change-preferences'
import { loadPreferences } from '../preferences/page-preferences'
import { keepAgentShortcutHint } from '../rail/agent-shortcut-hint'
import { keepTime } from '../rail/keep-time'
import { keepLeftRailSections } from '../rail/left-rail-sections'
import { reportActiveView } from '../selection/report-active-view'
import { shell } from '../state/shell-store'
import { collectToasts } from '../toasts/shown-toasts'
import { keepWindowWidth } from '../window/sidebars'
import { keepWindowTitle } from '../window/window-title'
import { closeFolderQuestionsWithConnection } from '../workspaces/workspace-folder'
import { readAlarmPermission } from './alarm-permission'
import { keepFileAccessQuestion } from './file-access'
import { liftLaunchScreen } from './lift-launch-screen'
import { loadTelemetryStatus } from './usage-data'

/** What the main window's page begins with, in this order. All of it lasts as long as the page. */
export async function startPage(): Promise<void> {
  startWindowLocalization(quilfen)
  collectToasts()
  keepPageLook()
  keepWindowTitle()
  keepWindowWidth()
  keepLeftRailSections()
  keepAgentNames()
  keepAgentShortcutHint()
  keepTime()
  keepPanes()
  keepRepository()
  closeFolderQuestionsWithConnection()
  reportActiveView()
  keepReconnecting()
  keepFileAccessQuestion()
  dispatchAppCommands()
  quilfen.onServiceEvent(routeServiceEvent)
  quilfen.onAppPreferencesChanged(followPreferences)
  followZoomRequests()
  void liftLaunchScreen()
  void loadTelemetryStatus()
  readAlarmPermission()
  await Promise.all([loadPreferences(), loadConnectionProfiles(), loadLanguageOnboarding()])

  await languageChosen()
  await connectToSavedMachine(shell.getState().preferences.lastActiveConnectionId)
  shell.setState({ initialConnectionSettled: true })
}
