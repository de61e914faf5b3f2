/*
 * Runs the feed code against a real HTTP server on the loopback address, which answers each
 * request with whatever the shared map holds under that name. `publish` fills the map with a
 * signed manifest and its archive, and a test then replaces one entry to spoil one thing. The map,
 * the feed and the download path are shared, so a test has to publish afresh what it relies on and
 * cannot count on what the one before has left.
 */
import { createHash, generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { downloadRelease, findNewerRelease, type ReleaseFeed } from './release-feed'

const RUNNING = '0.5.70'
const archive = Buffer.alloc(300_000, 'archive')
const ours = generateKeyPairSync('ed25519')
const others = generateKeyPairSync('ed25519')
const folder = mkdtempSync(join(tmpdir(), 'quillfen-feed-'))
const downloaded = join(folder, 'downloaded')

// The flag only reaches contexts that are made after it is set, so `gc` is taken from a new one.
setFlagsFromString('--expose_gc')
const collectGarbage: () => void = runInNewContext('gc')

/** What the feed serves, by file name. */
const files = new Map<string, string | Buffer | ((response: ServerResponse) => void)>()
const server = createServer((request, response) => {
  // The keys are compared with the URL as sent, still encoded, so a name with a space is found
  // only under `%20`.
  const file = files.get(request.url!.replace(`/feed/${process.arch}/`, ''))
  if (typeof file === 'function') file(response)
  else response.writeHead(file ? 200 : 404).end(file)
})
let feed: ReleaseFeed

beforeAll(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo
  const publicKey = ours.publicKey.export({ type: 'spki', format: 'pem' }).toString()
  feed = { address: `http://127.0.0.1:${port}/feed`, publicKey }
})
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

function publish(version: string, key: KeyObject = ours.privateKey) {
  // The signature covers the exact text of the release, which travels as a string inside the
  // manifest. Nested as an object, it could be written out differently and no longer match.
  const sha512 = createHash('sha512').update(archive).digest('base64')
  const release = JSON.stringify({ version, file: 'new one.tar.gz', size: archive.length, sha512 })
  const signature = sign(null, Buffer.from(release), key).toString('base64')
  files.set('linux.json', JSON.stringify({ release, signature }))
  files.set('new%20one.tar.gz', archive)
}

test('a newer release is found by two checks at once, and downloaded whole', async () => {
  publish('0.5.71')
  const [release] = await Promise.all([findNewerRelease(feed, RUNNING), findNewerRelease(feed, RUNNING)])
  expect(release?.version).toBe('0.5.71')
  await downloadRelease(feed, release!, downloaded, () => {})
  expect(readFileSync(downloaded).equals(archive)).toBe(true)
})

test('no other byte passes for the release', async () => {
  publish('0.5.71')
  const release = (await findNewerRelease(feed, RUNNING))!
  const changed = Buffer.from(archive)
  // Flipping one bit keeps the length at 300,000, so only the hash can tell. The other two have
  // the wrong size: 299,999 bytes, and 600,000, where the download breaks off once it is past the
  // expected size.
  changed[150_000]! ^= 1
  for (const served of [changed, archive.subarray(1), Buffer.concat([archive, archive])]) {
    files.set('new%20one.tar.gz', served)
    const download = downloadRelease(feed, release, downloaded, () => {})
    await expect(download).rejects.toThrow('not the one that was published')
  }
})

test('older versions, the running one and previews are no update', async () => {
  // By semver 0.5.71-beta.1 is greater than 0.5.70, so comparing alone would let it through.
  for (const version of ['0.5.69', RUNNING, '0.5.71-beta.1']) {
    publish(version)
    expect(await findNewerRelease(feed, RUNNING)).toBe(undefined)
  }
})

test('a feed that another key has signed, or that was changed, is refused', async () => {
  publish('0.5.71', others.privateKey)
  await expect(findNewerRelease(feed, RUNNING)).rejects.toThrow('not signed with the key')
  publish('0.5.71')
  files.set('linux.json', files.get('linux.json')!.toString().replace('0.5.71', '0.5.72'))
  await expect(findNewerRelease(feed, RUNNING)).rejects.toThrow('not signed with the key')
  const unsafe = { ...feed, address: feed.address.replace('127.0.0.1', 'localhost') }
  await expect(findNewerRelease(unsafe, RUNNING)).rejects.toThrow('HTTPS only')
})

test('a feed without an end fills no memory', async () => {
  files.set('linux.json', response => {
    // Each finished write starts the next, so the response never ends by itself. The first 300,000
    // bytes are already more than the 65,536 that a manifest may have.
    const write = () => response.write(archive, write)
    write()
  })
  await expect(findNewerRelease(feed, RUNNING)).rejects.toThrow('too long')
})

test('a download that stalls is given up, also when memory was tidied up meanwhile', async () => {
  publish('0.5.71')
  const release = (await findNewerRelease(feed, RUNNING))!
  let stalled = () => {}
  const hasStalled = new Promise<void>(resolve => {
    stalled = resolve
  })
  files.set('new%20one.tar.gz', async response => {
    for (let sent = 0; sent < 10; sent++) {
      response.write(archive.subarray(0, 1000))
      await sleep(20)
      collectGarbage()
    }
    stalled()
  })
  // The timers are replaced before the download starts, because it has to make its silence timer
  // with the false clock. `sleep` comes from the timers module and goes on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  // The expectation is attached before the wait, so the rejection is handled whenever it comes.
  const download = expect(downloadRelease(feed, release, downloaded, () => {})).rejects.toThrow('stalled')
  await hasStalled
  vi.advanceTimersByTime(60_000)
  await download
})
