/*
 * Checks how connecting to a machine changes the shell state, the dialogs and the toasts.
 * Connection requests to the stubbed core end up in one list and stay open until the test answers
 * or fails them, so each test decides the order of events. The shell and the feature stores are
 * shared by the whole module and are therefore reset before each test. Most expectations compare
 * one line of text that joins state, connection id and failure reason.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { AgentSettings } from '../../../domain/agents/agent-settings'
import type { MachineConnectResult, ServiceUpdateRequired } from '../../../domain/machines/connecting'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { hearTyping } from '../../model/selection/typing-pause'
import { resetFeatureStores } from '../../model/state/feature-store'
import { initialShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { SYSTEM_TOAST_EVENT } from '../../model/toasts/show-toast'
import { connectToServer, connectToThisMac } from './connect-machine'
import { connectionSwitchFailure, serviceUpdateConsent, serviceUpdateInProgress } from './connection-dialogs'
import { reconnectsByItself } from './keep-reconnecting'

/**
 * The name differs from the id, so an expectation such as 'b-name' proves that a message uses the
 * display name.
 */
const server = (connectionId: string) =>
  ({ connectionId, displayName: `${connectionId}-name` }) as ConnectionProfile
/**
 * Tests mostly pass the connection id as the service id, too. A different one stands for a server
 * that now leads to another machine.
 */
const connected = (serviceId: string) =>
  ({
    identity: { serviceId },
    snapshot: { serviceId, workspaces: [], temporaryTabs: [] },
  }) as unknown as MachineConnectResult
/**
 * A currentVersion of null means that no service is installed there, which decides the wording of
 * the failure expected below.
 */
const updateRequired: ServiceUpdateRequired = {
  updateRequired: true,
  currentVersion: null,
  targetVersion: '2',
  temporaryRuntimeMigrationRequired: false,
}
const clientUpdateRequired: MachineConnectResult = {
  clientUpdateRequired: true,
  serverVersion: '3',
  clientVersion: '2',
}

/** What the page has asked of the core: the machine, and whether it may install. The test answers. */
let requests: {
  machine: string
  installUpdate: boolean
  answer(result: MachineConnectResult): void
  fail(message: string): void
}[] = []
let toasts: string[] = []
const checkForApplicationUpdates = vi.fn()

beforeEach(() => {
  requests = []
  toasts = []
  // The second argument replaces the whole state instead of merging, so no key set by an earlier
  // test survives.
  shell.setState(initialShellState(), true)
  resetFeatureStores()
  const request = (machine: string, installUpdate: boolean) =>
    new Promise((answer, reject) => {
      // The promise's own functions are kept in the list, which is what leaves a request open
      // until the test calls one of them.
      requests.push({ machine, installUpdate, answer, fail: message => reject(new Error(message)) })
    })
  vi.stubGlobal('quilfen', {
    connectLocal: (installUpdate: boolean) => request('local', installUpdate),
    connectRemote: request,
    checkForApplicationUpdates,
    showMachine: () => {},
    // Reading the settings fails in every test, so a successful connection leaves agentSettings at
    // null and adds a toast.
    getAgentSettings: async () => {
      throw new Error('no settings')
    },
    setAppPreferences: async (changes: Partial<AppPreferences>) => ({
      ...initialShellState().preferences,
      ...changes,
    }),
  })
  // Toasts travel as window events. Catching them here gives the tests plain text in the form
  // 'title: detail'.
  vi.stubGlobal('dispatchEvent', ({ type, detail }: CustomEvent) => {
    if (type === SYSTEM_TOAST_EVENT) toasts.push(`${detail.title}: ${detail.detail}`)
  })
})

/** Waits until the page has worked off the last answer. */
const settled = () => new Promise(resolve => setTimeout(resolve))
const shown = () => {
  const { connectionState, activeConnectionId, connectionFailureReason } = shell.getState()
  return `${connectionState} ${activeConnectionId} ${connectionFailureReason}`
}

/**
 * Brings a test to the point where a machine is shown. The request is taken off the list, so the
 * test's own first request is requests[0] again, and the toast about the unreadable settings is
 * dropped.
 */
async function startConnected(connectionId: string): Promise<void> {
  const connecting = connectToServer(server(connectionId))
  requests.pop()!.answer(connected(connectionId))
  await connecting
  toasts = []
}

test('a connected machine stays so when its agent settings cannot be read', async () => {
  const connecting = connectToThisMac()
  // Checked without awaiting anything: the state has to change, and the request has to go out,
  // within the call itself.
  expect(shown()).toBe('connecting null null')
  requests[0]!.answer(connected('s'))
  expect(await connecting).toMatchObject({ serviceId: 's' })
  // The local machine has no connection id, so the middle null is right even when connected.
  expect(shown()).toBe('connected null null')
  expect(toasts).toEqual(['Could not load agent settings: no settings'])
})

test('only the machine chosen last is shown, whichever answers first', async () => {
  const first = connectToServer(server('a'))
  const second = connectToServer(server('b'))
  requests[1]!.answer(connected('b'))
  await second
  // The older attempt fails after the newer one has connected. It must end with undefined and
  // leave no failure reason behind.
  requests[0]!.fail('too late')
  expect(await first).toBeUndefined()
  expect(shown()).toBe('connected b null')
})

test('another machine takes over only when it answers', async () => {
  await startConnected('a')
  const failing = connectToServer(server('b'))
  expect(shell.getState().switchingConnectionId).toBe('b')
  // Until the new machine answers, only switchingConnectionId tells of the attempt, and the shown
  // machine stays connected.
  expect(shown()).toBe('connected a null')
  requests[0]!.fail('Permission denied (publickey).')
  await failing
  expect(shown()).toBe('connected a null')
  expect(shell.getState()).toMatchObject({
    switchingConnectionId: null,
  })
  // With a machine still shown, the failure goes to a dialog that names both machines, and
  // connectionFailureReason stays null.
  expect(connectionSwitchFailure.current()).toEqual({
    failedMachineName: 'b-name',
    previousMachineName: 'a-name',
    message: 'Permission denied (publickey).',
  })

  // Leftovers of the first machine, set by hand to prove that the switch clears them.
  shell.setState({ selectedSessionTabId: 'tab of a', agentSettings: {} as AgentSettings })
  const switching = connectToServer(server('b'))
  requests[1]!.answer(connected('b'))
  await switching
  expect(shown()).toBe('connected b null')
  expect(shell.getState()).toMatchObject({ selectedSessionTabId: null, agentSettings: null })
})

test('nothing takes the keyboard from whoever types on in the shown machine', async () => {
  await startConnected('a')
  vi.useFakeTimers()
  // Also runs when the test fails. Later tests wait with a real setTimeout and would hang on fake
  // timers.
  onTestFinished(() => void vi.useRealTimers())
  vi.stubGlobal('navigator', { permissions: { query: async () => {} } })
  const switching = connectToServer(server('b'))
  await vi.advanceTimersByTimeAsync(1000)
  hearTyping()
  requests[0]!.answer(connected('b'))
  // The key was typed at 1000 ms and it is now 2000 ms: the pause is not over, so the answer that
  // has already come is held back.
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toBe('connected a null')
  await vi.advanceTimersByTimeAsync(1000)
  // By then the first answer is old.
  expect(requests).toHaveLength(2)
  // At 3000 ms the user has rested. The held answer is not used, and the machine has been asked a
  // second time, so this request decides.
  requests[1]!.answer(connected('b'))
  await switching
  expect(shown()).toBe('connected b null')

  const failing = connectToServer(server('c'))
  await vi.advanceTimersByTimeAsync(1000)
  hearTyping()
  requests[2]!.fail('Permission denied (publickey).')
  await vi.advanceTimersByTimeAsync(1000)
  expect(connectionSwitchFailure.current()).toBeNull()
  // A failure waits for the same pause, but it is then shown as it came, without another request.
  await vi.advanceTimersByTimeAsync(1000)
  await failing
  expect(connectionSwitchFailure.current()).toMatchObject({ failedMachineName: 'c-name' })
})

test('a server that leads to another machine by now has told nothing yet', async () => {
  await startConnected('a')
  // The settings of the earlier service are put in place, since they must not be shown for the
  // service that answers under the same connection id.
  shell.setState({ connectionState: 'disconnected', agentSettings: {} as AgentSettings })
  const reconnecting = connectToServer(server('a'), false)
  requests[0]!.answer(connected('another'))
  await reconnecting
  expect(shell.getState().agentSettings).toBeNull()
})

test('a machine that is too new is left alone, the shown one kept, and an update looked for', async () => {
  await startConnected('a')
  const switching = connectToServer(server('b'))
  requests[0]!.answer(clientUpdateRequired)
  await switching
  expect(shown()).toBe('connected a null')
  // Exactly one toast: the refused machine never becomes the shown one, so its settings are not
  // asked for.
  expect(toasts).toEqual([expect.stringContaining('b-name runs Quillfen service 3.')])
  expect(checkForApplicationUpdates).toHaveBeenCalledOnce()
})

test('nothing is installed without the consent', async () => {
  const connecting = connectToThisMac()
  requests[0]!.answer(updateRequired)
  await settled()
  expect(serviceUpdateConsent.current()?.machineName).toBe('This Mac')
  serviceUpdateConsent.answer(false)
  await connecting
  // Declining is not a failure, so the state is disconnected and no reason is given.
  expect(shown()).toBe('disconnected null null')

  // With false the attempt counts as a reconnection. It opens no question and fails at once with a
  // reason that takes version 2 from the answer.
  const retrying = connectToThisMac(false)
  expect(shown()).toBe('reconnecting null null')
  requests[1]!.answer(updateRequired)
  await retrying
  expect(shown()).toBe('failed null Quillfen service is not installed on This Mac; version 2 is required.')
  // Neither attempt may have asked the core to install.
  expect(requests.map(({ installUpdate }) => installUpdate)).toEqual([false, false])
})

test('with the consent the service is installed once', async () => {
  const connecting = connectToServer(server('a'))
  requests[0]!.answer(updateRequired)
  await settled()
  serviceUpdateConsent.answer(true)
  await settled()
  expect(serviceUpdateInProgress.current()?.targetVersion).toBe('2')
  expect(requests[1]).toMatchObject({ machine: 'a', installUpdate: true })
  // The core asks for an update even after the install. This has to end as a failure, or question
  // and install could follow each other without end.
  requests[1]!.answer(updateRequired)
  await connecting
  expect(serviceUpdateInProgress.current()).toBeNull()
  expect(shown()).toBe('failed a The service update on a-name was not completed.')

  // The consent held for one attempt only, so the next one asks again: requests[2] raises the
  // question and requests[3] is the install.
  const again = connectToServer(server('a'))
  requests[2]!.answer(updateRequired)
  await settled()
  serviceUpdateConsent.answer(true)
  await settled()
  requests[3]!.fail('The disk is read-only')
  await again
  expect(shown()).toMatch(/^failed .* The disk is read-only$/)
  // Nothing would be installed by itself, and the reason would go.
  expect(reconnectsByItself(shell.getState())).toBe(false)
})

test('a user who closes the progress of an install stays on the shown machine', async () => {
  await startConnected('a')
  const connecting = connectToServer(server('b'))
  requests.pop()!.answer(updateRequired)
  await settled()
  serviceUpdateConsent.answer(true)
  await settled()
  serviceUpdateInProgress.close()
  // The install still succeeds after its progress was closed, but the late answer must not take
  // the window over.
  requests.pop()!.answer(connected('b'))
  expect(await connecting).toBeUndefined()
  expect(shown()).toBe('connected a null')
  expect(shell.getState().switchingConnectionId).toBeNull()
})

test('a newer attempt answers the open question with no', async () => {
  const first = connectToServer(server('a'))
  requests[0]!.answer(updateRequired)
  await settled()
  const second = connectToServer(server('b'))
  // Nobody has answered the first question. The second attempt alone has to end it, or this line
  // would wait forever.
  expect(await first).toBeUndefined()
  requests[1]!.answer(updateRequired)
  await settled()
  expect(serviceUpdateConsent.current()?.machineName).toBe('b-name')
  serviceUpdateConsent.answer(false)
  await second
  // One request for each machine and no third one, so neither question led to an install.
  expect(requests).toHaveLength(2)
})
