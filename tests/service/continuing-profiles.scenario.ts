/*
 * Checks how the service lends a browser profile to one client at a time and keeps its sign-ins
 * encrypted. A policy that allows continuation has to be saved first; only then does acquiring
 * give a lease, and only the lease lets a client read or write the snapshot. The tests share one
 * private bus with a keyring, which supplies the key. The last test locks that keyring, so a test
 * that needs it has to come before.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { NO_PROFILE_POLICY } from '../../src/domain/browser/browser-profiles'
import { readBrowserProfileLeases } from '../../src/domain/browser/profile-lease'
import { startTestService, type TestClient } from '../../src/service/testing/test-service'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'

const [anna, ben] = [randomUUID(), randomUUID()]
/**
 * No profile is listed in `continuing`, so this key falls under the default policy.
 */
const KEY = 'default'
const continuing = { profiles: [], defaultPolicy: { ...NO_PROFILE_POLICY, continuation: true } }
const refused = { name: 'PROFILE_LEASE_REQUIRED' }

/**
 * Acquiring answers with the same kind of snapshot as `getSnapshot`, so one reader serves both.
 * The result is undefined when nobody has a lease.
 */
async function leaseAfter(answer: ReturnType<TestClient['getSnapshot']>) {
  return readBrowserProfileLeases((await answer).browserProfileLeasesJson)[KEY]
}

let bus: PrivateBus

beforeAll(async () => {
  bus = await startPrivateBus()
  await bus.startKeyring()
})
afterAll(() => bus.stop())

test('only the holder of a profile reads and writes its sign-ins, which are kept encrypted', async () => {
  const service = await startTestService(bus.environment)
  const folder = join(service.paths.state, 'browser-sign-ins')
  const client = await service.connect('a')
  // Not even `force` gives a lease while the policy does not allow continuation.
  expect(await leaseAfter(client.acquireBrowserProfile(KEY, anna, 'Anna', 'force'))).toBeUndefined()
  await client.saveBrowserProfiles(continuing, 0)
  const first = await leaseAfter(client.acquireBrowserProfile(KEY, anna, 'Anna', 'if-free'))
  expect(first?.holder).toEqual({ clientId: anna, name: 'Anna' })
  expect((await client.readBrowserProfileSnapshot(KEY, anna)).content).toHaveLength(0)

  // Several slices, the last of which is short.
  const content = Buffer.alloc(5_000_000, 'secret ')
  await client.writeBrowserProfileSnapshot(KEY, anna, content)
  const stored = await client.readBrowserProfileSnapshot(KEY, anna)
  expect(content.equals(stored.content)).toBe(true)
  // However many slices a write is sent in, it raises the revision by one.
  expect(stored.revision).toBe(first!.snapshotRevision + 1)
  // The recursive listing also returns folders, which cannot be read as files.
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile())
  expect(files).toHaveLength(3)
  for (const { parentPath, name } of files) {
    // The word repeats through the whole content, so a file stored in the clear would contain it.
    expect(readFileSync(join(parentPath, name)).includes('secret')).toBe(false)
  }

  const other = await service.connect('b')
  // Being connected to the service is not enough; Ben has no lease yet.
  await expect(other.readBrowserProfileSnapshot(KEY, ben)).rejects.toMatchObject(refused)
  // `if-free` changes nothing while Anna holds the profile and leaves no request.
  // `request-handoff` below records Ben's wish but moves nothing, and `force` moves the lease and
  // clears the wish.
  const held = await leaseAfter(other.acquireBrowserProfile(KEY, ben, 'Ben', 'if-free'))
  expect(held).toMatchObject({ holder: { name: 'Anna' }, handoffRequestedBy: null })
  const asked = await leaseAfter(other.acquireBrowserProfile(KEY, ben, 'Ben', 'request-handoff'))
  expect(asked).toMatchObject({ holder: { name: 'Anna' }, handoffRequestedBy: { name: 'Ben' } })
  const taken = await leaseAfter(other.acquireBrowserProfile(KEY, ben, 'Ben', 'force'))
  expect(taken).toMatchObject({ holder: { name: 'Ben' }, handoffRequestedBy: null })
  await expect(client.writeBrowserProfileSnapshot(KEY, anna, content)).rejects.toMatchObject(refused)
  // Anna has lost the lease by now, so her release succeeds without effect and Ben stays the
  // holder.
  await client.releaseBrowserProfile(KEY, anna)
  expect((await leaseAfter(client.getSnapshot()))?.holder).toEqual({ clientId: ben, name: 'Ben' })

  // Withdrawing the permission also removes the stored sign-ins and Ben's lease.
  await other.saveBrowserProfiles({ profiles: [], defaultPolicy: NO_PROFILE_POLICY }, 1)
  expect(existsSync(join(folder, KEY))).toBe(false)
  expect(await leaseAfter(client.getSnapshot())).toBeUndefined()
})

test('a service that ends during a write keeps the holder and what was stored before', async () => {
  const service = await startTestService(bus.environment)
  const client = await service.connect('a')
  await client.saveBrowserProfiles(continuing, 0)
  await client.acquireBrowserProfile(KEY, anna, 'Anna', 'if-free')
  await client.writeBrowserProfileSnapshot(KEY, anna, Buffer.from('first'))
  const { revision } = await client.readBrowserProfileSnapshot(KEY, anna)
  // With `eof` false the write stays unfinished. It is sent by `perform`, since
  // `writeBrowserProfileSnapshot` takes a whole content and completes it.
  const slice = { profileKey: KEY, clientId: anna, offset: 0, content: Buffer.from('sec'), eof: false }
  await client.perform({ writeBrowserProfileSnapshot: slice })
  await service.restart()

  const later = await service.connect('a')
  const holder = { clientId: anna, name: 'Anna' }
  // Ben asks only if the profile is free, so getting Anna's lease back shows that it has outlived
  // the restart. The revision has not moved either, as the write never finished.
  const lease = await leaseAfter(later.acquireBrowserProfile(KEY, ben, 'Ben', 'if-free'))
  expect(lease).toEqual({ holder, handoffRequestedBy: null, snapshotRevision: revision })
  expect(Buffer.from((await later.readBrowserProfileSnapshot(KEY, anna)).content).toString()).toBe('first')

  // The first slice of the current revision, in a folder named after its number.
  const stored = join(service.paths.state, 'browser-sign-ins', KEY, String(revision), '0')
  // Keeps the length but spoils the bytes, so they can no longer be decrypted. Reading must then
  // fail with a message and not return garbage.
  writeFileSync(stored, readFileSync(stored).reverse())
  const reading = later.readBrowserProfileSnapshot(KEY, anna)
  await expect(reading).rejects.toThrow('has lost the key of these sign-ins')
})

test('no profile begins to continue while there is no key for it', async () => {
  // Started without the environment of the bus, so it finds no key store and says so before
  // anything is tried.
  const withoutStore = await startTestService()
  const unavailable = async (client: TestClient) =>
    (await client.getSnapshot()).browserContinuationUnavailable
  expect(await unavailable(await withoutStore.connect('a'))).toBe('This machine has no supported keychain')

  // Stays locked from here on, for whatever else uses the bus.
  await bus.lockKeyring()
  const client = await (await startTestService(bus.environment)).connect('a')
  expect(await unavailable(client)).toBe('')
  const reason = /^The Keychain is unavailable, so sign-ins cannot continue on other computers: ./
  // A locked keyring is noticed only when a save needs the key. The pattern ends in a dot, so some
  // cause must follow the colon.
  await expect(client.saveBrowserProfiles(continuing, 0)).rejects.toThrow(reason)
  // After the failed save the snapshot gives the same reason to clients that have not tried
  // themselves.
  expect(await unavailable(client)).toMatch(reason)
  expect(await leaseAfter(client.getSnapshot())).toBeUndefined()
})
