import { beforeEach, expect, test, vi } from 'vitest'
import type { MachineEvent, ServiceEvent } from '../../domain/service/service-event'
import { answer, connect } from '../../infrastructure/testing/scripted-service'
import { fileRequests } from '../files/file-requests'
import { terminalRequests } from '../terminals/terminal-requests'
import { standInWindow } from '../testing/stand-in-window'
import { SharedConnections } from './shared-connections'

/**
 * Hoisted because vitest moves vi.mock above the imports, and its factory needs this list by then.
 */
const pushed = vi.hoisted(() => [] as [windowId: number, event: ServiceEvent][])
// Both ways to push end in one list, so a test sees the order across windows. Nothing is merged
// here as news that tells the same.
vi.mock('../../shell/channel', () => ({
  push: (windowId: number, _channel: string, { event }: MachineEvent) => pushed.push([windowId, event]),
  pushNewest: (windowId: number, _channel: string, _pane: string, { event }: MachineEvent) =>
    pushed.push([windowId, event]),
}))
beforeEach(() => {
  // Emptied in place, since the mock holds on to this very array.
  pushed.length = 0
})

const pane = '0b54cafe-0000-4000-a000-000000000000'
const tab = '0b54cafe-0000-4000-a000-000000000001'
const view = {
  paneId: pane,
  terminalId: 't',
  columns: 1,
  rows: 1,
  grid: { columns: 1, rows: 1, lines: [{}] },
  outputSequence: '9',
}

/** Windows 1 and 2 show this computer. */
async function openTwoWindows() {
  const { client, identity, service } = await connect()
  const asked = answer(service, {
    subscribeTerminal: () => ({ terminalSnapshot: view }),
    scrollTerminal: () => ({ terminalSnapshot: view }),
    acquireControl: () => ({ controlLease: { role: 'CONTROLLER', epoch: '5' } }),
  })
  const connections = new SharedConnections()
  // The connection has to be set before a window activates it: activate returns early for a key
  // without a connection.
  connections.set({ key: 'local', client, identity })
  const windows = [standInWindow(1), standInWindow(2)] as const
  for (const { caller } of windows) connections.activate(caller.window, 'local')
  const operations = () => asked.map(([operation]) => operation)
  return { connections, client, service, operations, windows, requests: terminalRequests(connections) }
}

/**
 * Continues the view above, which stands at output 9.
 */
const frame = { paneId: pane, baseOutputSequence: 9, outputSequence: 10 }

test('a pane and a lease are given back by the last window that needs them', async () => {
  const { service, operations, requests, windows } = await openTwoWindows()
  const [first, second] = windows
  for (const { caller } of windows) {
    await requests.subscribeTerminal(caller, pane)
    await requests.acquireControl(caller, tab, false)
  }

  // Window 1 gives back its lease by a request and its pane by closing. Window 2 still needs both,
  // so the service must hear of neither.
  await requests.releaseControl(first.caller, tab, '5')
  first.close()
  service.send({ event: { sequence: 1, terminalFrame: frame } })
  await vi.waitFor(() => expect(pushed.map(([page]) => page)).toEqual([2]))
  expect(operations()).not.toContain('unsubscribeTerminal')
  expect(operations()).not.toContain('releaseControl')

  second.reload()
  // Uses end in the order in which they began: the pane first, then the lease.
  await vi.waitFor(() => expect(operations().slice(-2)).toEqual(['unsubscribeTerminal', 'releaseControl']))
})

test('a watch ends with the last window that needs it', async () => {
  const { connections, operations, windows } = await openTwoWindows()
  const requests = fileRequests(connections)
  const [first, second] = windows
  for (const { caller } of windows) {
    await requests.watchFile(caller, '/a')
    await requests.watchDirectory(caller, '/a')
  }
  const releases = () => operations().filter(operation => operation.startsWith('unwatch'))

  // The file and the directory have the same path but are separate uses. Each window gives up a
  // different one, so each use still has one window left.
  await requests.unwatchFile(first.caller, '/a')
  await requests.unwatchDirectory(second.caller, '/a')
  expect(releases()).toEqual([])
  await requests.unwatchFile(second.caller, '/a')
  first.close()
  await vi.waitFor(() => expect(releases()).toEqual(['unwatchFile', 'unwatchDirectory']))
})

test('control that is granted to a window after it has closed is given back', async () => {
  const { operations, requests, windows } = await openTwoWindows()
  // Not awaited, so that the window closes while the request is under way. No window is left to
  // release the lease later, so it must be given back before the request ends.
  const acquiring = requests.acquireControl(windows[0].caller, tab, true)
  windows[0].close()
  await acquiring
  expect(operations()).toEqual(['acquireControl', 'releaseControl'])
})

test('frames go to the windows that show the pane, other events to all', async () => {
  const { service, requests, windows } = await openTwoWindows()
  await requests.subscribeTerminal(windows[1].caller, pane)
  service.send(
    { event: { sequence: 1, terminalFrame: frame } },
    { event: { sequence: 2, stateChanged: { reason: 'x' } } },
  )
  await vi.waitFor(() =>
    expect(pushed.map(([page, { kind }]) => [page, kind])).toEqual([
      [2, 'terminalFrame'],
      [1, 'stateChanged'],
      [2, 'stateChanged'],
    ]),
  )
})

test('what an agent wants to be looked at opens only in the window that was used last', async () => {
  const { service, windows } = await openTwoWindows()
  // Window 2 was activated last and would be chosen without this focus, which moves window 1 to
  // the end of the order of use.
  windows[0].focus()
  service.send(
    { event: { sequence: 1, changeReviewRequested: { title: 'Greeting' } } },
    { event: { sequence: 2, terminalReviewRequested: {} } },
  )
  await vi.waitFor(() =>
    expect(pushed.map(([page, { kind }]) => [page, kind])).toEqual([
      [1, 'changeReviewRequested'],
      [1, 'terminalReviewRequested'],
      [2, 'terminalReviewRequested'],
    ]),
  )
})

test('what an agent wants to be looked at waits until a window shows its machine', async () => {
  const { connections, service, windows } = await openTwoWindows()
  // No connection has this key, so both windows leave this computer and show nothing.
  for (const { caller } of windows) connections.activate(caller.window, 'remote:none')
  // An offer lets window 2 hear ordinary events, but does not count as showing the machine, so the
  // reviews below still wait.
  connections.offer(windows[1].caller.window, 'local')
  // One event of each kind is kept, so "Latest" takes the place of "First".
  for (const title of ['First', 'Latest'])
    service.send({ event: { sequence: 1, changeReviewRequested: { title } } })
  // Sent after the reviews: once it has arrived, they have been handled without a push.
  service.send({ event: { sequence: 3, stateChanged: {} } })
  await vi.waitFor(() => expect(pushed).toMatchObject([[2, { kind: 'stateChanged' }]]))
  for (const { caller } of windows) connections.activate(caller.window, 'local')
  // The first window to activate the machine takes what was waiting. The second gets nothing,
  // hence a single entry.
  expect(pushed.slice(1)).toMatchObject([[1, { kind: 'changeReviewRequested', title: 'Latest' }]])
})

test('a window that scrolls makes the others fetch the new view', async () => {
  const { requests, windows } = await openTwoWindows()
  for (const { caller } of windows) await requests.subscribeTerminal(caller, pane)
  await requests.scrollTerminal(windows[0].caller, pane, -3)
  // Window 1, which scrolled, gets no frame. The one for window 2 has the view's own "9" as both
  // base and output.
  expect(pushed).toMatchObject([[2, { kind: 'terminalFrame', baseOutputSequence: '9', outputSequence: '9' }]])
})

test('a lost machine is told to its windows and left by them', async () => {
  const { connections, service, windows } = await openTwoWindows()
  service.stream.destroy()
  await vi.waitFor(() =>
    expect(pushed.map(([page, { kind }]) => [page, kind])).toEqual([
      [1, 'disconnected'],
      [2, 'disconnected'],
    ]),
  )
  // By the time the windows are told, the connection has been removed, so a request finds no
  // machine.
  for (const { caller } of windows) {
    expect(() => connections.require(caller)).toThrow('No Machine is connected for this window.')
  }
})

test('without a network only remote machines are given up', async () => {
  const { connections, client, windows } = await openTwoWindows()
  const remote = await connect()
  const closeTransport = vi.fn()
  connections.set({ key: 'remote:m', client: remote.client, identity: remote.identity, closeTransport })
  connections.activate(windows[1].caller.window, 'remote:m')

  connections.abandonRemote()
  // Checked without waiting, as the windows are told within the call. Window 1 shows this computer
  // and hears nothing.
  expect(pushed).toEqual([[2, { kind: 'disconnected', reason: 'The network is offline.' }]])
  expect(closeTransport).toHaveBeenCalledOnce()
  expect(connections.require(windows[0].caller).client).toBe(client)
})

test('waking up probes every connection, a focused window its own', async () => {
  const { connections, client, operations, windows } = await openTwoWindows()
  connections.checkHealth()
  // Two windows share the connection, yet it is probed once.
  await vi.waitFor(() => expect(operations()).toEqual(['getServiceSettings']))

  // Lets the first probe finish. It adds no request of its own, as the count at the end shows.
  await client.checkHealth()
  const later = performance.now() + 6000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later)
  // Window 3 has not been offered or shown a machine, so its focus probes nothing. The second
  // request comes from window 1 alone.
  standInWindow(3).focus()
  windows[0].focus()
  clock.mockRestore()
  await vi.waitFor(() => expect(operations()).toEqual(['getServiceSettings', 'getServiceSettings']))
})
