import { once } from 'node:events'
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { performance } from 'node:perf_hooks'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { connectPeer, startTestService } from '../testing/test-service'

test('a folder lists its folders first, then files, in natural order', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const folder = join(service.home, 'things')
  await client.createDirectory(`${service.home}//x/../things/`)
  await expect(client.createDirectory(folder)).rejects.toThrow(`Destination already exists: ${folder}`)
  for (const name of ['file 10', 'file 9', 'Über']) writeFileSync(join(folder, name), '12345')
  mkdirSync(join(folder, 'sub'))
  symlinkSync('sub', join(folder, 'link'))
  symlinkSync('nowhere', join(folder, 'broken'))

  const { path, entries } = await client.listDirectory(`${folder}/./`)
  expect(path).toBe(folder)
  expect(entries.map(({ name, isDirectory }) => (isDirectory ? `${name}/` : name))).toEqual([
    'link/',
    'sub/',
    'broken',
    'file 9',
    'file 10',
    'Über',
  ])
  expect(entries[0]).toMatchObject({ path: `${folder}/link`, isSymlink: true, symlinkTarget: 'sub' })
  expect(await client.statPath(`${folder}/file 9`)).toMatchObject({ size: '5', isSymlink: false })
  expect((await client.listDirectory('')).path).toBe(service.home)

  const missing = join(service.home, 'missing')
  await expect(client.listDirectory(missing)).rejects.toThrow(`No such file or directory: ${missing}`)
  await expect(client.listDirectory('relative')).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })
})

test('a huge folder keeps nobody waiting', { timeout: 30_000 }, async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const folder = join(service.home, 'huge')
  mkdirSync(folder)
  for (let number = 0; number < 5000; number++) writeFileSync(join(folder, `file ${number}`), '')

  // Read as bytes: decoding the answer here would hold up this very process, in which the service runs too.
  const other = await connectPeer(service.paths.socket)
  other.send({ clientHello: { deviceId: 'b' } })
  await once(other.stream, 'data')
  other.send({ request: { requestId: 'r', listDirectory: { path: folder } } })
  const started = performance.now()
  let isListed = false
  const listing = once(other.stream, 'data').finally(() => {
    isListed = true
  })
  let longestMs = 0
  while (!isListed) {
    const asked = performance.now()
    await client.getServiceSettings()
    longestMs = Math.max(longestMs, performance.now() - asked)
    await sleep(2)
  }
  await listing
  expect(longestMs).toBeLessThan((performance.now() - started) / 4)
})
