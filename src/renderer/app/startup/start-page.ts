import { startWindowLocalization } from '../../localization/start-window-localization'
import { keepAgentNames } from '../agents/agent-names'
import { dispatchAppCommands } from '../commands/dispatch-app-commands'
import { connectToSavedMachine } from '../connection/connect-machine'
import { loadConnectionProfiles } from '../connection/connection-profiles'
import { keepReconnecting } from '../connection/keep-reconnecting'
import { routeServiceEvent } from '../events/route-service-event'
import { keepRepository } from '../git/load-repository'
import { languageChosen, loadLanguageOnboarding } from '../language/language-question'
import { keepPageLook } from '../look/page-look'
import { keepWindowWidth } from '../panes/sidebars'
import { followZoomRequests } from '../preferences/appearance-zoom'
import { followPreferences } from '../preferences/change-preferences'
import { loadPreferences } from '../preferences/page-preferences'
import { keepAgentShortcutHint } from '../rail/agent-shortcut-hint'
import { keepTime } from '../rail/keep-time'
import { keepLeftRailSections } from '../rail/left-rail-sections'
import { keepPanes } from '../selection/keep-panes'
import { reportActiveView } from '../state/report-active-view'
import { shell } from '../state/shell-store'
import { collectToasts } from '../toasts/shown-toasts'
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
