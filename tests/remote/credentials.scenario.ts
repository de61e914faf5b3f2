/*
 * Checks how secrets are kept in an encrypted file and how they are handed out over a socket. Each
 * test has a private bus on which the key store can be started and locked, and a file of its own
 * in the folder of that bus. The first test writes through one store and reads through a fresh
 * one, as after a restart. The second puts a broker in front of a store and sends it good and bad
 * requests.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { KeychainCredentialStore } from '../../src/infrastructure/machines/keychain-credential-store'
import { CredentialBroker } from '../../src/infrastructure/ssh/credential-broker'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'

let bus: PrivateBus
let file: string

// The variable is changed in this very process, because the module with the secrets runs here and
// not in a started application.
beforeEach(async () => {
  bus = await startPrivateBus()
  file = join(bus.folder, 'credentials.enc.json')
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', bus.environment.DBUS_SESSION_BUS_ADDRESS)
})
afterEach(() => bus.stop())

/** As a new start of the application has it: without the key. */
async function openStore(): Promise<KeychainCredentialStore> {
  // Dropping the loaded modules makes the import below run the module again, so nothing it had in
  // memory survives. What the new store knows comes from the file and the key store.
  vi.resetModules()
  const { secrets } = await import('../../src/shell/secrets/secrets')
  return new KeychainCredentialStore(file, secrets)
}

test('secrets saved at once are all there after a restart, and only with the key store', async () => {
  const unavailable = 'macOS Keychain encryption is unavailable.'
  const store = await openStore()
  const ids = Array.from({ length: 20 }, () => randomUUID())
  await expect(store.save(ids[0]!, 'early')).rejects.toThrow(unavailable)

  await bus.startKeyring()
  const removed = randomUUID()
  // The calls overlap on one file, so a save that wrote back an older content would lose the
  // others. The removal is asked for after the save of the same id and has to win.
  await Promise.all([
    ...ids.map(id => store.save(id, `sécret of ${id}`)),
    store.save(removed, 'gone'),
    store.remove(removed),
  ])
  const later = await openStore()
  expect(await Promise.all(ids.map(id => later.read(id)))).toEqual(ids.map(id => `sécret of ${id}`))
  expect(await later.read(removed)).toBeNull()
  // The sign takes three bytes in UTF-8, so this is 65,538 bytes in only 21,846 characters: the
  // limit has to count bytes.
  await expect(later.save(removed, '€'.repeat(21_846))).rejects.toThrow('Credential is empty or too large.')

  const sealed = Buffer.from(JSON.parse(readFileSync(file, 'utf8')).credentials[ids[0]!], 'base64')
  expect(sealed.includes('cret of')).toBe(false)
  // One flipped bit must lead to an error and not to a slightly different secret.
  sealed[20]! ^= 1
  writeFileSync(file, JSON.stringify({ version: 1, credentials: { [removed]: sealed.toString('base64') } }))
  await expect(later.read(removed)).rejects.toThrow('The credential cannot be decrypted')
  // A file of an unknown version is refused even for a removal, which would otherwise rewrite it.
  writeFileSync(file, '{"version":2,"credentials":{}}')
  await expect(later.remove(removed)).rejects.toThrow('Credential store is invalid.')

  await bus.lockKeyring()
  await expect((await openStore()).save(removed, 'late')).rejects.toThrow(unavailable)
})

test('the broker answers each word that it has lent once with the secret, and everything else with nothing', async () => {
  await bus.startKeyring()
  const store = await openStore()
  const id = randomUUID()
  await store.save(id, 'open sesame')
  // The folder name alone has 100 characters, which makes the path too long for a Unix socket.
  // Clients therefore have to use the path that `start` returns.
  const broker = new CredentialBroker(join(bus.folder, 'long'.repeat(25), 'broker.sock'), store)
  onTestFinished(() => broker.close())
  const path = await broker.start()
  const ask = (request: string) =>
    new Promise(resolve => {
      let answer = ''
      const socket = connect(path).end(request)
      socket.on('data', chunk => {
        answer += chunk
      })
      // A broken connection counts as an empty answer, since `close` follows the error and settles
      // the promise.
      socket.on('error', () => {}).on('close', () => resolve(answer))
    })

  const [word, other] = [broker.lend(id), broker.lend(id)]
  // The same word is asked for twice, and either request may come first, hence the sorting. The
  // rest are a word with a line break, one padded to 129 characters, the bare id, a word for an id
  // without a secret, and nothing.
  const requests = [word, word, `${other}\n`, other.padEnd(129), id, broker.lend(randomUUID()), '']
  expect((await Promise.all(requests.map(ask))).toSorted()).toEqual(['', '', '', '', '', '', 'open sesame'])
  // The two spoiled forms of this word must not have used it up.
  expect(await ask(other)).toBe('open sesame')
  // Only the owner may reach the socket, and only the owner may enter its folder.
  expect([path, dirname(path)].map(one => statSync(one).mode & 0o777)).toEqual([0o600, 0o700])
  broker.close()
  expect(existsSync(dirname(path))).toBe(false)
})
