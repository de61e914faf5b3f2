/*
 * Checks when MachineNetworks changes what a partition leaves to its machine, and when tunnels
 * open and end. The mocked partition keeps the latest detour, which the tests ask for ways
 * directly. Detours, openings and endings go into one log, so their order is compared too.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { PartitionDetour } from '../../shell/network/proxy'
import { MachineNetworks } from './machine-networks'

const log = vi.hoisted(() => [] as string[])
let detour: PartitionDetour | null
vi.mock('../../shell/partitions', () => ({
  partition: (name: string) => ({
    async route(next: PartitionDetour | null) {
      // The line below is logged only after this wait, so it stands for a completed change.
      await new Promise(resolve => setTimeout(resolve, 10))
      detour = next
      log.push(`${name} leaves ${next?.kind ?? 'nothing'}`)
    },
  }),
}))
beforeEach(() => void log.splice(0))

async function heard(...lines: string[]): Promise<void> {
  await vi.waitFor(() => expect(log).toEqual(lines))
  // Emptied so that the next call compares only what has happened since; an extra line fails it
  // too.
  log.length = 0
}

const SERVICE = 'service'

function startNetworks() {
  let lastPort = 0
  const open = async (name: string) => {
    const port = ++lastPort
    log.push(`${name} at ${port}`)
    return { port, release: () => log.push(`${port} ends`) }
  }
  return new MachineNetworks(() => ({
    openNetwork: () => open('network'),
    openPort: (host, port) => open(`${host}:${port}`),
  }))
}

test('a partition leaves to its machine what any of its pages does, and nothing leads there after the last', async () => {
  const networks = startNetworks()
  const [own, all] = await Promise.all([
    networks.attach('one', SERVICE, 'loopback'),
    networks.attach('one', SERVICE, 'everything'),
  ])
  await heard('one leaves loopback', 'network at 1', 'one leaves everything')
  // The ssh may have ended since the last connection.
  expect(await detour!.wayTo('intranet.test', 80)).toEqual({ port: 2, isProxy: true })
  await heard('network at 2', '1 ends')

  all()
  await networks.attach('two', SERVICE, null)
  await heard('one leaves loopback')
  // A name under localhost is opened as localhost itself, through a tunnel of its own and not the
  // proxy at port 2.
  expect(await detour!.wayTo('app.localhost', 3000)).toEqual({ port: 3, isProxy: false })
  own()
  await heard('localhost:3000 at 3', '2 ends', '3 ends')
  // The detour outlives the last page and refuses; it goes only when a page attaches with null
  // below.
  await expect(detour!.wayTo('localhost', 3000)).rejects.toThrow('No page is open.')

  await networks.attach('one', SERVICE, null)
  await heard('one leaves nothing')
})

test('a site that tries all ports opens them one by one, and keeps few', async () => {
  await startNetworks().attach('one', SERVICE, 'loopback')
  await Promise.all(Array.from({ length: 30 }, (_, port) => detour!.wayTo('127.0.0.1', port)))
  // Of 30 tunnels 10 have ended, so 20 stay open.
  expect(log.filter(line => line.endsWith('ends'))).toHaveLength(10)
})

test('while a machine is away there is no page in its network, and no way to its own ports', async () => {
  const refusal = 'The machine is not connected.'
  const fail = async () => {
    throw new Error(refusal)
  }
  const networks = new MachineNetworks(() => ({ openNetwork: fail, openPort: fail }))
  await expect(networks.attach('one', SERVICE, 'everything')).rejects.toThrow(refusal)
  expect(log).toEqual([])
  // Loopback needs no tunnel until a port is asked for, so attaching succeeds and only the way
  // fails.
  await networks.attach('one', SERVICE, 'loopback')
  await expect(detour!.wayTo('localhost', 3000)).rejects.toThrow(refusal)
})
