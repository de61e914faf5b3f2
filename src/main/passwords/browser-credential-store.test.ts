/*
 * Runs the login store against a real file in a temporary folder, with a simple reversible masking
 * in place of the keychain. Each test starts with a new folder and store, and can take encryption
 * away through hasKey. Because the masking is known here, tests also read the vault file directly
 * and write damaged or extended contents into it.
 */
import { createCipheriv } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { BrowserCredentialStore } from './browser-credential-store'

const INVALID = 'Password vault is invalid. Existing data was preserved.'
const TOO_LARGE = 'Password vault is too large.'
let folder: string
let path: string
let hasKey: boolean
let vault: BrowserCredentialStore

/** Hides what it is given, and shows it again. */
const maskBytes = (bytes: Uint8Array) =>
  createCipheriv('aes-128-ctr', Buffer.alloc(16), Buffer.alloc(16)).update(bytes)
/**
 * One function serves both ways, since counter mode combines the bytes with a key stream that
 * starts afresh at each call. The flag is read at the time of the call, so tests can change it
 * after the store is made.
 */
const sealing = {
  ready: async () => hasKey,
  seal: async (text: string) => maskBytes(Buffer.from(text)),
  unseal: async (sealed: Uint8Array) => maskBytes(sealed).toString(),
}
const login = (username: string, password = 'secret', origin = 'https://a.test') => ({
  origin,
  username,
  password,
})

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quillfen-vault-'))
  // The data folder does not exist yet; the first save has to make it.
  path = join(folder, 'data/browser-passwords.enc')
  hasKey = true
  vault = new BrowserCredentialStore(path, sealing)
})
afterEach(() => rmSync(folder, { recursive: true }))

test('logins saved at once are all there, one for each account of a site', async () => {
  // While there is no file, reading needs no key and finds nothing. Saving needs one even then.
  hasKey = false
  expect([await vault.list(), await vault.blockedOrigins(), await vault.isBlocked('https://a.test')]).toEqual(
    [[], [], false],
  )
  await expect(vault.save([login('a')])).rejects.toThrow('macOS Keychain encryption is unavailable.')
  hasKey = true

  // Each save reads and rewrites the whole file, so saves that overlapped would lose each other's
  // logins.
  await Promise.all(Array.from({ length: 50 }, (_, index) => vault.save([login(`user ${index}`)])))
  expect(await vault.list()).toHaveLength(50)
  expect([statSync(path).mode & 0o777, statSync(join(folder, 'data')).mode & 0o777]).toEqual([0o600, 0o700])

  const [first] = await vault.list()
  const again = login('user 0', 'other', 'https://A.test:443/login?next=1')
  // Three are given but only one is new: 'User 0' differs in case and makes the 51st, while the
  // other two update the same account, the last one winning. That account keeps its id and its
  // place.
  expect(await vault.save([again, login('User 0'), login('user 0', 'newest')])).toBe(3)
  const listed = await vault.list()
  expect([listed.length, listed[0]]).toEqual([51, first])
  expect(await vault.get(first!.id, 'https://a.test/')).toEqual({ ...first, password: 'newest' })
  // These differ from the saved origin in scheme, host and port, one at a time.
  for (const other of ['http://a.test', 'https://b.test', 'https://a.test:8443']) {
    await expect(vault.get(first!.id, other)).rejects.toThrow('Saved login does not match this website.')
  }
  await vault.remove(first!.id)
  expect(await vault.list()).toHaveLength(50)

  await Promise.all([vault.block('https://a.test/x'), vault.block('https://a.test')])
  expect([await vault.blockedOrigins(), await vault.isBlocked('https://a.test/y')]).toEqual([
    ['https://a.test'],
    true,
  ])
  await vault.unblock('https://a.test')
  expect(await vault.blockedOrigins()).toEqual([])
})

test('a batch that holds one bad login, or too many, saves none', async () => {
  const refused = [
    [login('a', ''), 'Invalid login.'],
    [login('a', 'x'.repeat(16_001)), 'Invalid login.'],
    [login('x'.repeat(2001)), 'Invalid login.'],
    [login('a', 'b', 'https://me@a.test'), 'Login URL must be an HTTP(S) address without credentials.'],
    [login('a', 'b', 'ftp://a.test'), 'Login URL must be an HTTP(S) address without credentials.'],
  ] as const
  for (const [bad, reason] of refused) {
    // The good login comes first, so it has already been added in memory when the bad one throws.
    // It must not reach the file.
    await expect(vault.save([login('good'), bad])).rejects.toThrow(reason)
  }
  const many = Array.from({ length: 9999 }, (_, index) => login(`${index}`))
  await vault.save(many)
  // 9,999 and two new ones would be 10,001. One new login, with a name and a password of the
  // greatest length, just fits, and saving the known ones again adds none.
  await expect(vault.save([login('a'), login('b')])).rejects.toThrow('supports up to 10000 logins.')
  await vault.save([login('x'.repeat(2000), 'x'.repeat(16_000))])
  await vault.save(many)
  // It could never be read again.
  const tooMuch = async () => Buffer.alloc(32 * 1024 * 1024 + 1)
  // Login '0' is known already, so it is the size, one byte over the limit, that stops this save
  // and not the number of logins.
  const swelling = new BrowserCredentialStore(path, { ...sealing, seal: tooMuch })
  await expect(swelling.save([login('0')])).rejects.toThrow(TOO_LARGE)
  expect(await vault.list()).toHaveLength(10_000)
})

test('a vault that cannot be read stays as it is, and no failure quotes it', async () => {
  const text = (value: unknown) => maskBytes(Buffer.from(JSON.stringify(value)))
  // In turn: JSON that is cut off, no list of blocked sites, a login without a password, and one
  // byte more than may be read.
  const damaged = [
    [maskBytes(Buffer.from('{"logins": [{"password": "hunter2')), INVALID],
    [text({ logins: [] }), INVALID],
    [text({ logins: [{ id: 'a', origin: 'b', username: 'c' }], blockedOrigins: [] }), INVALID],
    [Buffer.alloc(32 * 1024 * 1024 + 1), TOO_LARGE],
  ] as const
  await vault.save([login('a')])
  for (const [content, reason] of damaged) {
    writeFileSync(path, content)
    // All five are asked before the first is awaited, so this also shows that a failed turn does
    // not hold up those behind it.
    const attempts = [
      vault.list(),
      vault.save([login('b')]),
      vault.remove('a'),
      vault.block('https://a.test'),
      vault.unblock('https://a.test'),
    ]
    for (const attempt of await Promise.allSettled(attempts)) {
      expect(attempt).toMatchObject({ status: 'rejected', reason: { message: reason } })
    }
    expect(readFileSync(path).equals(content)).toBe(true)
  }
})

test('what later versions add to the vault is kept', async () => {
  await vault.save([login('a')])
  const stored = JSON.parse(maskBytes(readFileSync(path)).toString())
  stored.logins[0].note = 'mine'
  writeFileSync(path, maskBytes(Buffer.from(JSON.stringify({ ...stored, sync: 1 }))))
  // The update changes the password within the stored login, so its note stays, and the whole
  // object is written back with sync in it.
  await vault.save([login('a', 'new')])
  const kept = JSON.parse(maskBytes(readFileSync(path)).toString())
  expect(kept).toMatchObject({ sync: 1, logins: [{ note: 'mine', password: 'new' }] })
})
