/*
 * Brings the main window's page to life: it starts what follows the state, subscribes to the
 * events of the `quilfen` bridge, loads what is stored and connects to the last machine.
 * Everything up to the first `await` runs in one go, so the followers and subscriptions are in
 * place before a connection is begun. After that the order is loading, the choice of language,
 * then connecting, which is waited for only a limited time. The two helpers at the end gather what
 * several features must do when a window closes or a server is forgotten.
 */
import { keepAgentAlarms } from '../../features/agents/agent-alarms'
import { keepAgentNames } from '../../features/agents/agent-names'
import { forgetAgentHistoryWithConnection } from '../../features/agents/history/agent-history'
import { keepConversationTitles } from '../../features/agents/history/conversation-titles'
import { markForegroundAgentsSeen } from '../../features/agents/mark-agents-seen'
import { feedAgentMonitor } from '../../features/agents/monitor/feed-agent-monitor'
import { playChime } from '../../features/alarms/chime'
import { keepAgreedProfiles } from '../../features/browser/profile-access/profile-access'
import { keepBrowserTabs } from '../../features/browser/tabs/keep-browser-tabs'
import { dropDocumentsOfMachine } from '../../features/documents/closed-workspaces'
import { keepDocuments } from '../../features/documents/keep-documents'
import { showLeftDocuments } from '../../features/documents/restore-documents'
import { followFileTransfer } from '../../features/files/transfers/file-transfers'
import { tellOfCopiesRescuedAtStart, tellOfRescuedCopy } from '../../features/files/transfers/rescued-copies'
import { readAlarmPermission } from '../../features/first-run/alarm-permission'
import { keepFileAccessQuestion } from '../../features/first-run/file-access'
import { followTelemetryStatus } from '../../features/first-run/usage-data'
import { keepFrontDiff } from '../../features/git/diff/diff-views'
import { keepRepository } from '../../features/git/load-repository'
import { offerBrowserGuide, offerProductGuide } from '../../features/guides/offer-guides'
import {
  followLanguageAnswer,
  languageChosen,
  loadLanguageOnboarding,
} from '../../features/language/language-question'
import { connectToLastMachine } from '../../features/machines/connect-last-machine'
import { followConnectionProfiles, loadConnectionProfiles } from '../../features/machines/connection-profiles'
import { keepSystemMetrics } from '../../features/machines/figures/system-metrics'
import { keepReconnecting } from '../../features/machines/keep-reconnecting'
import { openTargetOnMachine } from '../../features/machines/open-target-on-machine'
import { keepNotifications } from '../../features/notifications/keep-notifications'
import { keepUpdateNotice } from '../../features/notifications/update-notice'
import { keepOpeningRequestedItems } from '../../features/open-requests/open-requested-items'
import { proceedWithPrompts } from '../../features/prompts/prompt-queue'
import { keepReviews } from '../../features/reviews/keep-reviews'
import { dropUnsentOfMachine, keepUnsentRecords } from '../../features/reviews/keep-unsent-records'
import { followApplicationUpdate } from '../../features/updates/follow-application-update'
import { keepVoiceInput } from '../../features/voice/keep-voice-input'
import {
  dropCopiesOfMachine,
  keepWorkingCopies,
  takeLeftCopies,
} from '../../features/workflows/editor/working-copies'
import { closeFolderQuestionsWithConnection } from '../../features/workspaces/workspace-folder'
import { keepCutTextsReadable } from '../../kit/look/cut-texts'
import { calmAnimations } from '../../kit/timing/calm-animations'
import { hideRecoveryPromptWithWorkspace } from '../../model/folders/missing-folder'
import { keepPortForwards } from '../../model/machines/port-forwards'
import { keepPanes } from '../../model/panes/keep-panes'
import { followZoomRequests } from '../../model/preferences/appearance-zoom'
import { followPreferences } from '../../model/preferences/change-preferences'
import { keepPageLook } from '../../model/preferences/page-look'
import { adoptPreferences, loadPreferences } from '../../model/preferences/page-preferences'
import { followHeldTyping } from '../../model/selection/hold-typing'
import { keepKeyboard } from '../../model/selection/leaf-keyboard'
import { keepLeftRailSections } from '../../model/selection/left-rail-sections'
import { reportActiveView } from '../../model/selection/report-active-view'
import { followTyping } from '../../model/selection/typing-pause'
import { followWriting } from '../../model/selection/written-field'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { setTargetOpeners } from '../../model/targets/open-target'
import { collectToasts } from '../../model/toasts/shown-toasts'
import { keepViewKinds } from '../../model/views/view-kinds'
import { dispatchAppCommands } from '../commands/dispatch-app-commands'
import { keepAgentShortcutHint } from '../rail/agent-shortcut-hint'
import { keepTime } from '../rail/keep-time'
import { keepWindowWidth } from '../window/sidebars'
import { keepWindowTitle } from '../window/window-title'
import { VIEW_KINDS } from '../workbench/view-kind-list'
import { liftLaunchScreen } from './lift-launch-screen'
import { routeServiceEvent } from './route-service-event'
import { TARGET_OPENERS } from './target-list'

/**
 * The longest wait for the first connection, in milliseconds. After these 5 seconds the start goes
 * on without an answer from the machine.
 */
const LONGEST_COVERED_MS = 5000

/** What the main window's page begins with, in this order. All of it lasts as long as the page. */
export async function startPage(): Promise<void> {
  keepVoiceInput()
  collectToasts()
  // They are read once more, but the first picture has its size already.
  adoptPreferences(quilfen.initialPreferences)
  keepPageLook()
  keepCutTextsReadable()
  calmAnimations()
  keepWindowTitle()
  keepWindowWidth()
  keepLeftRailSections()
  keepAgentNames()
  forgetAgentHistoryWithConnection()
  keepConversationTitles()
  keepAgentAlarms()
  markForegroundAgentsSeen()
  feedAgentMonitor()
  keepNotifications()
  keepUpdateNotice()
  keepAgentShortcutHint()
  keepTime()
  keepViewKinds(VIEW_KINDS)
  // The table names features, so it is handed to the model from here and the model need not import
  // them. It is set before the subscriptions below, whose events may ask for a target to be
  // opened.
  setTargetOpeners(TARGET_OPENERS)
  keepPanes()
  keepKeyboard()
  followTyping()
  followWriting()
  keepAgreedProfiles()
  keepBrowserTabs()
  keepDocuments()
  keepWorkingCopies()
  keepRepository()
  keepFrontDiff()
  keepReviews()
  keepUnsentRecords()
  closeFolderQuestionsWithConnection()
  hideRecoveryPromptWithWorkspace()
  reportActiveView()
  keepReconnecting()
  keepPortForwards()
  // This reacts to changes of the state and not to what is already there, so it must be subscribed
  // before the first connection is made.
  keepFileAccessQuestion()
  keepOpeningRequestedItems()
  dispatchAppCommands()
  followHeldTyping()
  // Hands each event to the listeners first and does the page's own part afterwards. It is
  // subscribed after the followers above, so that those which listen do not miss the first event.
  quilfen.onServiceEvent(routeServiceEvent)
  quilfen.onAppPreferencesChanged(followPreferences)
  followLanguageAnswer()
  quilfen.onConnectionProfilesChanged(followConnectionProfiles)
  quilfen.onAlarmActivated(openTargetOnMachine)
  quilfen.onAgentMonitorActivated(openTargetOnMachine)
  quilfen.onChimeRequested(playChime)
  quilfen.onFileTransferProgress(followFileTransfer)
  quilfen.onCopyRescued(tellOfRescuedCopy)
  quilfen.onWindowClosed(takeLeftWork)
  quilfen.onServerForgotten(dropWorkOfServer)
  quilfen.onPromptTurnEnded(proceedWithPrompts)
  followZoomRequests()
  followApplicationUpdate()
  // Must not be awaited: the screen lifts only when the state counts as ready, and the steps
  // further down help to bring that about. The system metrics start once the screen is hidden, not
  // while it fades.
  void liftLaunchScreen().then(keepSystemMetrics)
  void followTelemetryStatus()
  readAlarmPermission()
  // Neither offer is waited for, so a guide cannot hold up the loading and connecting below.
  void offerProductGuide()
  void offerBrowserGuide()
  // The three loads run side by side, as none takes a result of another. If one of them rejects,
  // nothing below runs, so no connection is tried without them.
  await Promise.all([loadPreferences(), loadConnectionProfiles(), loadLanguageOnboarding()])

  // Nothing is connected until this settles. It stands after the loads because one of them brings
  // the language question.
  await languageChosen()
  // The promise is kept instead of awaited, so that it can take part in the race below. Losing
  // that race does not cancel it: the attempt goes on in the background.
  const connecting = connectToLastMachine()
  // Whatever comes first ends the wait. If the state turns `connected` after 800 ms while the
  // attempt itself takes 2 seconds, the page goes on after 800 ms; with a silent machine it goes
  // on after 5000 ms.
  await Promise.race([
    connecting,
    // The launch screen fades while the first terminal is drawn, not afterwards.
    stateReached(({ connectionState }) => connectionState === 'connected'),
    // Behind the launch screen nobody can turn away from a machine that does not answer.
    new Promise(resolve => setTimeout(resolve, LONGEST_COVERED_MS)),
  ])
  // Says that the first connection has had its time, not that it succeeded. After the time limit
  // this is true although `connectionState` may still be `connecting`.
  shell.setState({ initialConnectionSettled: true })
  void tellOfCopiesRescuedAtStart()
  // The answer may come long after the page is in use, so whoever reads `symbolFont` has to manage
  // without it until then.
  void quilfen.findSymbolFont().then(symbolFont => shell.setState({ symbolFont }))
  // The permission for notifications depends on it, but the first terminal must not wait.
  requestIdleCallback(() => quilfen.canShowAlarms())
}

/**
 * Takes over what a closed window has left. Showing its documents is not awaited, so the working
 * copies are taken and the prompts go on without waiting for them.
 */
function takeLeftWork(): void {
  void showLeftDocuments()
  takeLeftCopies()
  proceedWithPrompts()
}

/**
 * Each feature drops its own share, found by the connection's id. Another feature that keeps work
 * for each machine needs its call here, or that work outlives the forgotten server.
 */
function dropWorkOfServer(connectionId: string): void {
  dropDocumentsOfMachine(connectionId)
  dropCopiesOfMachine(connectionId)
  dropUnsentOfMachine(connectionId)
}
