/*
 * Runs the machine requests against a real test service, with a spinning process and an open
 * server as known quantities to find in the answers.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { hostname } from 'node:os'
import { expect, onTestFinished, test } from 'vitest'
import { startTestService } from '../testing/test-service'

test('a busy loop shows as up to one core, and a server by its port', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const loop = spawn(process.execPath, ['-e', 'for (;;);'])
  onTestFinished(() => void loop.kill('SIGKILL'))
  await once(loop, 'spawn')
  // A process missing from the list counts as 0, so the poll goes on until it shows up.
  const readLoad = async () => {
    const { processes } = await client.getSystemDetails()
    return processes.find(({ pid }) => pid === loop.pid)?.cpuUsagePercent ?? 0
  }
  // Others may want the core, too.
  await expect.poll(readLoad).toBeGreaterThan(20)
  // One loop fills one core at most, which is 100 percent; the rest allows for inexact measuring.
  expect(await readLoad()).toBeLessThan(115)

  const details = await client.getSystemDetails()
  expect(details).toMatchObject({
    hostName: hostname(),
    osVersion: expect.stringMatching(/./),
    cpuBrand: expect.stringMatching(/./),
  })
  const { coreUsagePercents, logicalCores, cpuUsagePercent } = details
  expect(coreUsagePercents).toHaveLength(logicalCores)
  expect(Math.max(...coreUsagePercents)).toBeGreaterThan(20)
  // Each core counts whole hundredths of a second.
  const ofCores = coreUsagePercents.reduce((sum, percent) => sum + percent) / logicalCores
  // The total and the mean of the cores may differ by less than five points.
  expect(Math.abs(cpuUsagePercent - ofCores)).toBeLessThan(5)
  const root = details.disks.find(({ mountPoint }) => mountPoint === '/')!
  const shares = [
    [root.availableBytes, root.totalBytes],
    [details.usedMemoryBytes, details.totalMemoryBytes],
  ].map(([part, whole]) => Number(part) / Number(whole))
  // Swapped or wrongly scaled figures would give a share outside of 0 to 1.
  for (const share of shares) expect(share).toSatisfy(value => value > 0 && value < 1)
  const { memoryUsagePercent } = await client.getSystemMetrics()
  // One digit means a difference below 0.05, as memory use moves between the two requests.
  expect(memoryUsagePercent / 100).toBeCloseTo(shares[1]!, 1)

  // Listening on the IPv6 loopback alone puts the port in the `tcp6` table on Linux.
  const server = createServer().listen(0, '::1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  expect(await client.listListeningPorts()).toContain((server.address() as AddressInfo).port)
})
