import { expect, test, vi } from 'vitest'
import type { AppWindow } from '../../shell/app-window'
import { MachineNetworks } from './machine-networks'

const log = vi.hoisted(() => [] as string[])
vi.mock('../../shell/partitions', () => ({
  partition: (name: string) => ({
    async route(port: number | null) {
      log.push(`${name} begins to use ${port}`)
      await new Promise(resolve => setTimeout(resolve, 10))
      log.push(`${name} uses ${port}`)
    },
  }),
}))

const window = {} as AppWindow

test('a page that opens while the last one closes gets a route of its own, and nothing resets it', async () => {
  let port = 0
  const networks = new MachineNetworks(async () => {
    const opened = ++port
    return { port: opened, release: () => log.push(`${opened} ends`) }
  })
  await Promise.all([networks.attach('one', window), networks.attach('one', window)])
  void networks.detach('one')
  void networks.detach('one')
  await networks.attach('one', window)
  expect(log.splice(0)).toEqual([
    'one begins to use 1',
    'one uses 1',
    'one begins to use null',
    'one uses null',
    '1 ends',
    'one begins to use 2',
    'one uses 2',
  ])
})

test('without a machine there is no page, and nothing to give back', async () => {
  const networks = new MachineNetworks(async () => null)
  await expect(networks.attach('two', window)).rejects.toThrow(
    'This window is not connected to another machine.',
  )
  expect(log).toEqual([])
})
