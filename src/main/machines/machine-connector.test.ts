import { expect, test, vi } from 'vitest'
import type { MachineEvent } from '../../domain/service/service-event'
import { answer, connect } from '../../infrastructure/testing/scripted-service'
import { standInWindow } from '../testing/stand-in-window'
import { MachineConnector } from './machine-connector'
import { SharedConnections } from './shared-connections'

/** The machines whose news have reached a window. */
const heard = vi.hoisted(() => [] as string[])
vi.mock('../../shell/channel', () => ({
  pushNewest: (_page: number, _channel: string, _subject: string, { machineId }: MachineEvent) =>
    heard.push(machineId),
}))

async function reachable(key: string) {
  const { client, identity, service } = await connect()
  answer(service, { getSnapshot: () => ({ snapshot: { serviceId: key } }) })
  const tellNews = () => service.send({ event: { sequence: 1, stateChanged: { reason: 'x' } } })
  return { key, client, identity, tellNews }
}

test('windows that ask for a machine at once share one attempt', async () => {
  const connections = new SharedConnections()
  const connector = new MachineConnector(connections)
  const machine = await reachable('local')
  const reach = vi.fn(async () => machine)
  const windows = [standInWindow(1).caller.window, standInWindow(2).caller.window]

  const results = await Promise.all(windows.map(window => connector.connectWindow(window, 'local', reach)))
  expect(reach).toHaveBeenCalledOnce()
  const { serviceId } = machine.identity
  expect(results[0]).toMatchObject({ identity: machine.identity, snapshot: { serviceId } })
  expect(results[1]).toEqual(results[0])
})

test('an update that the user has allowed follows an attempt that may install nothing', async () => {
  const connector = new MachineConnector(new SharedConnections())
  const { window } = standInWindow(1).caller
  const machine = await reachable('local')
  const update = {
    updateRequired: true,
    currentVersion: '1',
    targetVersion: '2',
    temporaryRuntimeMigrationRequired: false,
  } as const
  const watching = connector.connect('local', async () => update)
  const asking = connector.connectWindow(window, 'local', async () => update)
  const updating = connector.connectWindow(window, 'local', async () => machine, true)
  expect(await watching).toBe(update)
  expect(await asking).toBe(update)
  expect(await updating).toMatchObject({ identity: machine.identity })
})

test('a slow machine does not replace the one that was chosen later', async () => {
  const connections = new SharedConnections()
  const connector = new MachineConnector(connections)
  const { window } = standInWindow(1).caller
  const [slow, quick] = [await reachable('remote:slow'), await reachable('remote:quick')]
  let arrive = () => {}
  const late = connector.connectWindow(window, slow.key, () => {
    return new Promise(resolve => {
      arrive = () => resolve(slow)
    })
  })
  await connector.connectWindow(window, quick.key, async () => quick)
  arrive()
  await late
  slow.tellNews()
  quick.tellNews()
  await vi.waitFor(() => expect(heard).toEqual(['quick']))

  connections.activate(window, quick.key)
  const update = { clientUpdateRequired: true, serverVersion: '2', clientVersion: '1' } as const
  expect(await connector.connectWindow(window, 'local', async () => update)).toBe(update)
  quick.tellNews()
  await vi.waitFor(() => expect(heard).toEqual(['quick', 'quick']))
})
