/*
 * Builds the long-lived objects of the application and connects them, then opens the first window.
 * Stores come first, then the guards for quitting and closing, cleanup, language, connections and
 * the agent monitor. The request handlers are put together from these, so parts that have to work
 * on the same state get the same object. The window opens after the handlers are in place, and
 * words from the command line are opened after that.
 */
import { join } from 'node:path'
import { agentMonitorChannels } from '../domain/channels/agent-monitor-channels'
import { requests } from '../domain/channels/channels'
import { versions } from '../generated/versions'
import { ClientIdentityStore } from '../infrastructure/client-identity'
import { cloudProfileBridge } from '../infrastructure/cloud/cloud-profile-bridge'
import { clearSSHLeases } from '../infrastructure/ssh/ssh-folders'
import { i18n } from '../locales/i18n'
import {
  beforeGivingUp,
  computer,
  guardClose,
  guardQuit,
  laterStart,
  quitting,
  serveWindows,
} from '../shell/application'
import { preset } from '../shell/channel'
import { serveMedia } from '../shell/files'
import { secrets } from '../shell/secrets/secrets'
import { windows } from '../shell/windows'
import { agentRequests } from './agents/agent-requests'
import { startAgentMonitor } from './agents/monitor/start-agent-monitor'
import { alarmRequests } from './alarms/alarm-requests'
import { applicationRequests } from './application/application-requests'
import { browserRequests } from './browser/browser-requests'
import { sweepBrowserUploads } from './browser-automation/sweep-browser-uploads'
import { askToDiscard } from './documents/ask-to-discard'
import { DocumentRecoveryStore } from './documents/document-recovery-store'
import { documentRequests } from './documents/document-requests'
import { FileAccessGuide } from './file-access/file-access-guide'
import { explorerRequests } from './files/explorer-requests'
import { fileRequests } from './files/file-requests'
import { RunningBatches } from './files/running-batches'
import { OpenedFileCache } from './files/transfers/opened-file-cache'
import { removeCopiesAtStart } from './files/transfers/remove-copies-at-start'
import { transferRequests } from './files/transfers/transfer-requests'
import { sweepDrafts } from './files/transfers/with-draft'
import { gitRequests } from './git/git-requests'
import { answerRequests } from './hub/answer-requests'
import { beginElsewhere } from './machines/begin-elsewhere'
import { connectAhead } from './machines/connect-ahead'
import { MachineConnector } from './machines/machine-connector'
import { machineRequests } from './machines/machine-requests'
import { portRequests } from './machines/port-requests'
import { SavedMachines } from './machines/saved-machines'
import { serverForgotten, serverRequests } from './machines/server-requests'
import { setUpLocalService } from './machines/set-up-local-service'
import { SharedConnections } from './machines/shared-connections'
import { SSHTunnels } from './machines/ssh-tunnels'
import { watchConnections } from './machines/watch-connections'
import { OpenRequests } from './open-requests/open-requests'
import { BrowserCredentialStore } from './passwords/browser-credential-store'
import { passwordRequests } from './passwords/password-requests'
import { applyPreferences } from './preferences/apply-preferences'
import { languageOnboarding, prepareLanguage } from './preferences/language-onboarding'
import { AppOnboardingStore } from './preferences/onboarding-store'
import { preferenceRequests } from './preferences/preference-requests'
import { AppPreferenceStore } from './preferences/preference-store'
import { answerMediaRequest } from './previews/media-files'
import { previewRequests } from './previews/preview-requests'
import { PRODUCT_NAME } from './product'
import { askToQuit } from './quit/ask-to-quit'
import { agreeToQuit, confirmQuit, quitOnTerminationSignals } from './quit/quit-confirmation'
import { PromptTurns } from './reviews/prompt-turns'
import { reviewRequests } from './reviews/review-requests'
import { UnsentRecords } from './reviews/unsent-records'
import { analyticsService } from './telemetry/analytics-service'
import { TelemetryController } from './telemetry/telemetry'
import { telemetryRequests } from './telemetry/telemetry-requests'
import { TelemetryStateStore } from './telemetry/telemetry-state'
import { terminalRequests } from './terminals/terminal-requests'
import { UpdateManager } from './updates/update-manager'
import { UpdateRecordStore } from './updates/update-state'
import { sendTakenCommands } from './windows/app-commands'
import { setApplicationMenu } from './windows/application-menu'
import { answerLaterStart, openMainWindow, SMALLEST_MAIN_WINDOW } from './windows/open-main-window'
import { setShellWords } from './windows/shell-words'
import { WindowStateStore } from './windows/window-state-store'
import { workflowRequests } from './workflows/workflow-requests'
import { workspaceRequests } from './workspaces/workspace-requests'

/** All steps of a start but the first. Later ones rely on earlier ones, and a feature adds its own here. */
export async function runApplication(dataFolder: string, pages: string, words: string[]): Promise<void> {
  // Comes first, so a signal during the rest of the start already ends the application by the same
  // way as later.
  quitOnTerminationSignals()
  serveWindows(PRODUCT_NAME, pages)

  const preferences = new AppPreferenceStore(join(dataFolder, 'preferences.json'))
  const onboarding = new AppOnboardingStore(join(dataFolder, 'onboarding.json'))
  const identities = new ClientIdentityStore(join(dataFolder, 'client-identity.json'))
  const windowState = new WindowStateStore(join(dataFolder, 'window-state.json'), SMALLEST_MAIN_WINDOW)
  const recoveries = new DocumentRecoveryStore(join(dataFolder, 'document-recovery.json'))
  // One object for review requests and forgotten servers, since it keeps in memory who shows a
  // record and in what order files are written.
  const unsentRecords = new UnsentRecords(join(dataFolder, 'unsent'))
  // Shared by transfers and previews, so both work with the same copies.
  const openedFiles = new OpenedFileCache(join(dataFolder, 'Cache/opened-files'))
  const draggedFiles = join(dataFolder, 'Cache/dragged-files')
  const updateRecord = new UpdateRecordStore(join(dataFolder, 'update-state.json'))
  const passwords = new BrowserCredentialStore(join(dataFolder, 'browser-passwords.enc'), secrets)
  // The bridge is passed as a function, so it isn't made here but when the machines call for it.
  const savedMachines = new SavedMachines(dataFolder, secrets, () => cloudProfileBridge(computer.resources))

  // The first wish to quit is refused while the question is open. A yes makes the application quit
  // again, and that second wish passes without another question. The windows are looked up at the
  // time of asking.
  guardQuit(() => confirmQuit(() => askToDiscard(windows('main'), recoveries, askToQuit)))
  // The others may have gone by the time of the answer, and the last window takes the application with it.
  const agreeToClose = async () => windows('main').length > 1 || agreeToQuit(askToQuit)
  // With two or more main windows, closing one goes on after the question about its documents. For
  // the last one the user is asked to quit, and the yes is remembered, so the end that follows
  // doesn't ask again.
  guardClose(window => askToDiscard([window], recoveries, agreeToClose))
  // Both removals have started before either can fail, so a failure of one doesn't keep the other
  // from running. It is logged, as nobody waits for the result.
  serverForgotten(id => {
    Promise.all([recoveries.discardMachine(id), unsentRecords.discardMachine(id)]).catch(error =>
      console.error('Discarding unsaved text failed', error),
    )
  })
  clearSSHLeases(dataFolder)
  // Awaited, unlike the drafts below, so the start goes on after this cleanup. A failure is logged
  // and doesn't stop it.
  await sweepBrowserUploads(dataFolder).catch(error =>
    console.error('Browser upload startup cleanup failed', error),
  )
  // Nobody waits for the removal of a large one.
  sweepDrafts(join(dataFolder, 'drafts')).catch(error => console.error('Draft cleanup failed', error))
  // Has to be done before the preferences are applied and before the menu and the first window are
  // made.
  await prepareLanguage(preferences, onboarding)
  applyPreferences(preferences.read())
  // Answers from the grants that preview requests make later. Until a file is published, its
  // address leads to a 404.
  serveMedia(answerMediaRequest)

  // Runs just with this flag, and is finished before the objects for connections are made.
  if (process.argv.includes('--set-up')) await setUpLocalService()
  // The connector, the tunnels, the monitor and most request handlers get this one object. With
  // another instance, a handler wouldn't see the machines that the connector has connected.
  const connections = new SharedConnections()
  const connector = new MachineConnector(connections)
  const tunnels = new SSHTunnels(savedMachines, connections)
  // A new installation connects to nothing before its user has chosen a language.
  if (!languageOnboarding(onboarding).pending) connectAhead(connector, identities, preferences.read())
  beforeGivingUp(() => beginElsewhere(connector, connections, identities, preferences))
  watchConnections(connections)
  // Made before any main window, because the function below registers each window it opens with
  // the monitor.
  const agentMonitor = startAgentMonitor(
    join(dataFolder, 'agent-monitor-window-state.json'),
    preferences,
    connections,
    connector,
    identities,
    savedMachines,
  )
  // The way to open a main window for the first start, for open requests and for later starts.
  // Calling openMainWindow directly would leave the monitor without that window.
  const openWindow = async () =>
    agentMonitor.registerMainWindow(await openMainWindow(windowState, preferences))
  const openRequests = new OpenRequests(openWindow)
  // Gets a function and not a list, as windows come and go while the application runs.
  const updates = new UpdateManager(() => windows('main'), updateRecord)
  // Set before the first window opens below.
  preset({ offersUpdates: updates.isOffered })
  // Runs that are not packaged are reported as development, apart from those of users.
  const telemetry = new TelemetryController(
    new TelemetryStateStore(join(dataFolder, 'telemetry.json')),
    analyticsService(),
    {
      version: versions.products.desktop,
      releaseChannel: computer.packaged ? 'stable' : 'development',
    },
  )
  telemetry.start()
  // The end of the application doesn't wait for the shutdown.
  quitting(() => void telemetry.shutdown())
  // Explorer, transfers and previews share this, so a batch is known by its id whichever of them
  // started it.
  const fileWork = new RunningBatches()
  // Has to come before the first window opens, since its page may ask at once. The groups are
  // spread into one object, where a later handler would silently replace an earlier one of the
  // same name, so names have to differ between the groups.
  answerRequests(requests, {
    ...applicationRequests(connector),
    ...telemetryRequests(telemetry),
    ...new FileAccessGuide(onboarding).handlers,
    ...openRequests.handlers,
    ...alarmRequests(connections),
    ...preferenceRequests(preferences, onboarding),
    ...machineRequests(connections, connector, identities, savedMachines),
    ...serverRequests(connections, savedMachines, tunnels),
    ...portRequests(connections, savedMachines, tunnels, preferences),
    ...passwordRequests(passwords),
    ...browserRequests(connections, tunnels, dataFolder, passwords),
    ...workspaceRequests(connections),
    ...terminalRequests(connections),
    ...agentRequests(connections),
    ...agentMonitor.feedRequests,
    ...workflowRequests(connections),
    ...fileRequests(connections),
    ...explorerRequests(connections, draggedFiles, fileWork),
    ...transferRequests(connections, openedFiles, removeCopiesAtStart(openedFiles, draggedFiles), fileWork),
    ...gitRequests(connections),
    ...documentRequests(recoveries),
    ...reviewRequests(unsentRecords, new PromptTurns()),
    ...previewRequests(connections, openedFiles, fileWork),
    ...updates.handlers,
  })
  // The monitor has channels of its own, apart from the requests above.
  answerRequests(agentMonitorChannels, agentMonitor.requests)

  // Runs now and again at each change of language, so that the menu is built anew with the words
  // of the new one.
  const setMenu = () => setApplicationMenu(openRequests, updates)
  setMenu()
  i18n.on('languageChanged', setMenu)
  setShellWords()
  i18n.on('languageChanged', setShellWords)
  sendTakenCommands()

  // Awaited, so that a window is there when the words are opened.
  await openWindow()
  openRequests.openWords(words)
  updates.scheduleAutomaticCheck()
  // A later start hands its words to this running application. They hide the parameter of the same
  // name, which belongs to the first start, and are opened in the same way. Set last, when all
  // that the answer uses has been made.
  laterStart(words => {
    answerLaterStart(words, openWindow)
    openRequests.openWords(words)
  })
}
