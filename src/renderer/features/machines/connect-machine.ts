import { applyAgentSettings } from '../../../domain/agents/agent-settings-projection'
import { errorMessage } from '../../../domain/error-message'
import type { ConnectedMachine, MachineConnectResult } from '../../../domain/machines/connecting'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import {
  clientTooOldMessage,
  serviceChangedWhileConnectingMessage,
  serviceNotInstalledMessage,
  serviceUpdateIncompleteMessage,
  serviceVersionRequiredMessage,
  THIS_MAC_LABEL,
} from '../../../domain/machines/version-messages'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { t } from '../../../locales/i18n'
import { closeMachinePopups } from '../../model/dialogs/popup-slot'
import { changePreferences } from '../../model/preferences/change-preferences'
import { reloadAgentSettings } from '../../model/preferences/page-preferences'
import { dropTypedOn, holdTypingForChosen } from '../../model/selection/hold-typing'
import { watchPresses } from '../../model/selection/leaf-keyboard'
import { typingPaused, watchTyping } from '../../model/selection/typing-pause'
import { LOCAL_MACHINE_ID, machineName } from '../../model/state/selectors'
import { initialMachineState, type ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { showToast } from '../../model/toasts/show-toast'
import { temporaryTabReturnPlaces } from '../workspaces/temporary-terminal'
import type { ServiceUpdateDetails } from './connection-dialogs'
import { connectionSwitchFailure, serviceUpdateConsent, serviceUpdateInProgress } from './connection-dialogs'

/**
 * Connects this computer and shows it. Whatever goes wrong is shown, too, and gives undefined. An automatic attempt
 * asks the user nothing.
 */
export function connectToThisMac(userInitiated = true): Promise<ServiceSnapshot | undefined> {
  const { connectLocal } = quilfen
  return connect({ connectionId: null, displayName: null, request: connectLocal }, userInitiated)
}

/** The same for a saved server. While another machine is shown, that one stays in use until the server answers. */
export function connectToServer(
  { connectionId, displayName }: ConnectionProfile,
  userInitiated = true,
): Promise<ServiceSnapshot | undefined> {
  const request = (installUpdate: boolean) => quilfen.connectRemote(connectionId, installUpdate)
  return connect({ connectionId, displayName, request }, userInitiated)
}

/** Connects the saved server of that id, or this computer when there is none. */
export function connectToSavedMachine(connectionId: string | null): Promise<ServiceSnapshot | undefined> {
  const { connectionProfiles } = shell.getState()
  const profile = connectionProfiles.find(profile => profile.connectionId === connectionId)
  return profile ? connectToServer(profile) : connectToThisMac()
}

/** For the shown server, whose last failure says nothing about settings that have been corrected since. */
export function connectIfLost({ connectionId }: ConnectionProfile): void {
  const { activeConnectionId, connectionState } = shell.getState()
  const isLost = connectionId === activeConnectionId && connectionState !== 'connected'
  if (isLost) void connectToSavedMachine(connectionId)
}

interface Machine {
  /** Null for this computer, as is the name, which follows the language. */
  connectionId: string | null
  displayName: string | null
  request(installUpdate: boolean): Promise<MachineConnectResult>
}

interface Attempt {
  machine: Machine
  userInitiated: boolean
  /** The window leaves another machine for this one. */
  isSwitch: boolean
  /** The machine that stays in use meanwhile, if there is one. */
  keptMachineName: string | null
  /** Whether its user has turned to nothing else since. */
  isAwaited(): boolean
}

type Outcome =
  | ({ kind: 'connected' } & ConnectedMachine)
  /** The user has refused the update, or goes on with another machine meanwhile. */
  | { kind: 'stopped'; reason: null }
  /** The machine needs a newer client than this one. */
  | { kind: 'outdated'; reason: string }
  | { kind: 'failed'; reason: string }

/** What is typed so soon after the choice of a machine is meant for that one, and does not put it off. */
const MEANT_FOR_CHOSEN_MS = 1000

/** Attempts may overlap. Only the newest one changes what is shown. */
let newestAttempt: Attempt | undefined

async function connect(machine: Machine, userInitiated: boolean): Promise<ServiceSnapshot | undefined> {
  const attempt = startAttempt(machine, userInitiated)
  const holdsTyping = attempt.keptMachineName !== null
  const isChosen = ({ activeConnectionId }: ShellState) => activeConnectionId === machine.connectionId
  const releaseTyping = holdsTyping
    ? holdTypingForChosen(isChosen, () => isChosen(shell.getState()) || attempt.isAwaited())
    : undefined
  const outcome = await outcomeOf(attempt)
  if (attempt === newestAttempt) showOutcome(attempt, outcome)
  releaseTyping?.()
  if (attempt !== newestAttempt) return undefined
  if (outcome.kind === 'outdated') await quilfen.checkForApplicationUpdates()
  if (outcome.kind !== 'connected') return undefined

  if (shell.getState().preferences.lastActiveConnectionId !== machine.connectionId) {
    changePreferences({ lastActiveConnectionId: machine.connectionId })
  }
  await reloadAgentSettings()
  return attempt === newestAttempt ? outcome.snapshot : undefined
}

function startAttempt(machine: Machine, userInitiated: boolean): Attempt {
  const { connectionId, displayName } = machine
  const state = shell.getState()
  const isSwitch = state.activeConnectionId !== connectionId
  const keepsMachine = userInitiated && isSwitch && state.connectionState === 'connected'
  const attempt = {
    machine,
    userInitiated,
    isSwitch,
    keptMachineName: keepsMachine ? machineName(state) : null,
    isAwaited: watchPresses(),
  }
  newestAttempt = attempt
  serviceUpdateConsent.answer(false)
  if (!keepsMachine) tellShown(attempt)
  shell.setState({
    userIsConnecting: userInitiated,
    reconnectAttempt: userInitiated ? 0 : state.reconnectAttempt,
    connectionFailureReason: null,
    switchingConnectionId: keepsMachine ? connectionId : null,
    ...(!keepsMachine && {
      ...(isSwitch && leftMachine(state)),
      activeConnectionId: connectionId,
      machineDisplayName: displayName,
      connectionState: userInitiated ? 'connecting' : 'reconnecting',
    }),
  })
  return attempt
}

async function outcomeOf(attempt: Attempt): Promise<Outcome> {
  const { machine, userInitiated } = attempt
  const name = machine.displayName ?? THIS_MAC_LABEL
  const failed = (reason: string): Outcome => ({ kind: 'failed', reason })
  try {
    const result = await answerTo(attempt)
    if ('clientUpdateRequired' in result) {
      const reason = clientTooOldMessage(name, result.serverVersion, result.clientVersion)
      return userInitiated ? { kind: 'outdated', reason } : failed(reason)
    }
    if (!('updateRequired' in result)) return { kind: 'connected', ...result }

    const { currentVersion, targetVersion, temporaryRuntimeMigrationRequired } = result
    if (!userInitiated) return failed(serviceVersionRequiredMessage(name, currentVersion, targetVersion))
    if (attempt !== newestAttempt) return { kind: 'stopped', reason: null }
    const details = {
      machineName: shownName(machine),
      currentVersion,
      targetVersion,
      temporaryRuntimeMigrationRequired,
    }
    if (!(await serviceUpdateConsent.ask(details))) return { kind: 'stopped', reason: null }

    const updated = await installUpdate(attempt, details)
    if (!updated) return { kind: 'stopped', reason: null }
    if ('updateRequired' in updated) return failed(serviceUpdateIncompleteMessage(name))
    if ('clientUpdateRequired' in updated) {
      const { serverVersion, clientVersion } = updated
      return failed(serviceChangedWhileConnectingMessage(name, serverVersion, clientVersion))
    }
    return { kind: 'connected', ...updated }
  } catch (failure) {
    return failed(errorMessage(failure))
  }
}

/**
 * What the machine answers. Whoever types on in the one that stays in use gets no other machine and no question before a
 * pause: these would take the rest of the word.
 */
async function answerTo(attempt: Attempt): Promise<MachineConnectResult> {
  const { machine, keptMachineName } = attempt
  let answer = machine.request(false)
  if (keptMachineName === null) return answer
  const hasTypedBefore = watchTyping()
  await Promise.race([Promise.allSettled([answer]), new Promise(end => setTimeout(end, MEANT_FOR_CHOSEN_MS))])
  // Whoever has turned back since does not mean the chosen one either.
  for (let hasTyped = attempt.isAwaited() ? watchTyping() : hasTypedBefore; ; hasTyped = watchTyping()) {
    const [{ status }] = await Promise.allSettled([answer])
    if (!hasTyped()) return answer
    await typingPaused()
    if (status === 'rejected' || attempt !== newestAttempt) return answer
    // What the machine has told since then was not for a page that shows another one.
    answer = machine.request(false)
  }
}

/** Nothing when the user has gone back to the machine that stays in use, where a switch would catch what is typed. */
async function installUpdate(
  { machine, keptMachineName }: Attempt,
  details: ServiceUpdateDetails,
): Promise<MachineConnectResult | undefined> {
  serviceUpdateInProgress.open(details)
  try {
    const result = await machine.request(true)
    const isLeft = keptMachineName !== null && serviceUpdateInProgress.current() !== details
    return isLeft && 'identity' in result ? undefined : result
  } catch (failure) {
    throw new Error(serviceNotInstalledMessage(machine.displayName ?? THIS_MAC_LABEL, errorMessage(failure)))
  } finally {
    serviceUpdateInProgress.closeFor(details)
  }
}

function showOutcome(attempt: Attempt, outcome: Outcome): void {
  const { machine, keptMachineName } = attempt
  const ended = { userIsConnecting: false, switchingConnectionId: null }
  if (outcome.kind === 'connected') {
    if (attempt.isSwitch) temporaryTabReturnPlaces.clear()
    tellShown(attempt)
    shell.setState({ ...ended, ...connectedState(attempt, outcome) })
    return
  }
  const { kind, reason } = outcome
  if (keptMachineName === null) {
    const connectionState = kind === 'failed' ? 'failed' : 'disconnected'
    shell.setState({ ...ended, connectionState, connectionFailureReason: reason })
    return
  }
  shell.setState(ended)
  if (reason === null) return
  dropTypedOn()
  if (kind === 'failed' && shell.getState().connectionState === 'connected') {
    const names = { failedMachineName: shownName(machine), previousMachineName: keptMachineName }
    connectionSwitchFailure.open({ ...names, message: reason })
  } else {
    // The dialog would say that the server was not reached and the previous machine still is.
    const title = t('app.connection.failedTitle', { machine: shownName(machine) })
    showToast({ tone: 'error', title, detail: reason })
  }
}

/** Comes before each change of the shown machine, so that nothing is asked of one that is not shown. */
function tellShown({ machine: { connectionId }, isSwitch }: Attempt): void {
  quilfen.showMachine(connectionId ?? LOCAL_MACHINE_ID)
  if (isSwitch) closeMachinePopups()
}

function connectedState(
  { machine, isSwitch }: Attempt,
  { identity, snapshot }: ConnectedMachine,
): Partial<ShellState> {
  const state = shell.getState()
  // The user may have changed where a server leads.
  const { serviceId } = state.serviceIdentity ?? identity
  const isOther = isSwitch || serviceId !== identity.serviceId
  return {
    ...(isOther && leftMachine(state)),
    connectionState: 'connected',
    activeConnectionId: machine.connectionId,
    machineDisplayName: machine.displayName,
    serviceIdentity: identity,
    snapshot,
    connectionFailureReason: null,
    reconnectAttempt: 0,
  }
}

/** Nothing that a machine has told holds on another one. */
function leftMachine({ preferences }: ShellState): Partial<ShellState> {
  return { ...initialMachineState(), preferences: applyAgentSettings(preferences, null) }
}

function shownName({ displayName }: Machine): string {
  return displayName ?? t('common.labels.thisMac')
}
