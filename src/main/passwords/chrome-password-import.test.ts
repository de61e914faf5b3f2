import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { createCipheriv, pbkdf2Sync } from 'node:crypto'
import { once } from 'node:events'
import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { chromeProfiles, importChromeLogins } from './chrome-password-import'

const PASSPHRASE = 'safe storage\n'
const SQLITE = '/usr/bin/sqlite3'
const TABLE = `CREATE TABLE logins (origin_url TEXT, username_value TEXT, password_value BLOB,
  blacklisted_by_user INTEGER DEFAULT 0, scheme INTEGER DEFAULT 0)`

let folder: string
let keyProgram: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quillfen-chrome-'))
  vi.stubEnv('TMPDIR', join(folder, 'temporary'))
  for (const name of ['temporary', 'Default', 'Profile 1']) mkdirSync(join(folder, name))
  const profiles = { 'Profile 1': { name: 'Work' }, '../etc': { name: 'No profile' }, Default: {} }
  writeFileSync(join(folder, 'Local State'), JSON.stringify({ profile: { info_cache: profiles } }))
  keyProgram = join(folder, 'key program')
  writeKeyProgram(`printf '%s\\n' 'safe storage'`)
})
afterEach(() => {
  vi.unstubAllEnvs()
  expect(readdirSync(join(folder, 'temporary'))).toEqual([])
  rmSync(folder, { recursive: true })
})

function writeKeyProgram(script: string): void {
  writeFileSync(keyProgram, `#!/bin/sh\n[ "$*" = chrome-key ] && touch "${folder}/asked"\n${script}\n`)
  chmodSync(keyProgram, 0o700)
}

/** As Chrome on macOS stores it. */
function encrypted(password: string): string {
  const key = pbkdf2Sync(PASSPHRASE, 'saltysalt', 1003, 16, 'sha1')
  const cipher = createCipheriv('aes-128-cbc', key, Buffer.alloc(16, ' '))
  return `x'${Buffer.concat([Buffer.from('v10'), cipher.update(password), cipher.final()]).toString('hex')}'`
}

const insert = (url: string, username: string, password: string, rest = '0, 0') =>
  `INSERT INTO logins VALUES ('${url}', '${username}', ${password}, ${rest})`

function write(database: string, ...statements: string[]): void {
  execFileSync(SQLITE, [join(folder, database), statements.join(';')])
}

const importFrom = (profile: string) => importChromeLogins(folder, profile, keyProgram)

test('profiles are listed by their own names, without a look at logins', async () => {
  expect(await chromeProfiles(folder)).toEqual([
    { id: 'Profile 1', name: 'Work' },
    { id: 'Default', name: 'Default' },
  ])
  expect(await chromeProfiles(join(folder, 'none'))).toEqual([])
  writeFileSync(join(folder, 'Local State'), '{"profile": {"info_cache": []}}')
  await expect(chromeProfiles(folder)).rejects.toThrow('Chrome profiles could not be read.')
})

test('a database is read with what Chrome has not yet merged into it', async () => {
  await expect(importFrom('Default')).resolves.toEqual([])
  expect(existsSync(join(folder, 'asked'))).toBe(false)

  write('Default/Login Data For Account', TABLE, insert('http://b.test', '', encrypted('two')))
  const chrome = openChrome('Default/Login Data')
  await chrome.run(
    'PRAGMA journal_mode = WAL; PRAGMA wal_autocheckpoint = 0',
    TABLE,
    insert('https://A.test/login?a=b', 'Anna', encrypted('hünter2 😀')),
    insert('https://never.test', '', "x''", '1, 0'),
    insert('https://basic.test', 'a', encrypted('b'), '0, 1'),
    insert('android://app', 'a', encrypted('b')),
  )
  expect(await importFrom('Default')).toEqual([
    { origin: 'https://a.test', username: 'Anna', password: 'hünter2 😀' },
    { origin: 'http://b.test', username: '', password: 'two' },
  ])
})

test('a database that Chrome keeps writing to is given up after some attempts', async () => {
  write('Default/Login Data', TABLE)
  const journal = join(folder, 'Default/Login Data-journal')
  // Between any two steps of the import: it can be over before the next timer.
  let writing: NodeJS.Immediate
  const keepWriting = () => {
    appendFileSync(journal, 'x')
    writing = setImmediate(keepWriting)
  }
  keepWriting()
  onTestFinished(() => clearImmediate(writing))
  await expect(importFrom('Default')).rejects.toThrow(
    'Chrome is actively changing its passwords. Wait a moment and import again.',
  )
})

test('one unreadable login, a strange profile or a damaged database imports nothing', async () => {
  const undecryptable = 'Chrome passwords could not be decrypted. No passwords were imported.'
  write('Default/Login Data', TABLE, insert('https://a.test', 'a', encrypted('one')))
  for (const [url, value] of [
    ['https://b.test', "x'763131aa'"],
    ['https://me@b.test', encrypted('two')],
  ] as const) {
    write('Default/Login Data', insert(url, 'b', value))
    await expect(importFrom('Default')).rejects.toThrow(undecryptable)
    write('Default/Login Data', `DELETE FROM logins WHERE username_value = 'b'`)
  }
  await expect(importFrom('Default')).resolves.toHaveLength(1)

  for (const name of ['../etc', 'Profile 2']) {
    await expect(importFrom(name)).rejects.toThrow('Select an available Chrome profile.')
  }
  rmSync(join(folder, 'Profile 1'), { recursive: true })
  symlinkSync(join(folder, 'Default'), join(folder, 'Profile 1'))
  await expect(importFrom('Profile 1')).rejects.toThrow('Chrome profile must be a local directory.')
  renameSync(join(folder, 'Default/Login Data'), join(folder, 'moved'))
  symlinkSync(join(folder, 'moved'), join(folder, 'Default/Login Data'))
  await expect(importFrom('Default')).rejects.toThrow('Chrome login database could not be read.')
  rmSync(join(folder, 'Default/Login Data'))
  writeFileSync(join(folder, 'Default/Login Data'), 'no database at all'.repeat(100))
  await expect(importFrom('Default')).rejects.toThrow('Its format may be unsupported')
})

const counted = `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 6000)
  INSERT INTO logins SELECT 'https://a.test', n, x'00', 0, 0 FROM numbers`

test('both databases together hold at most 10000 logins', async () => {
  for (const name of ['Login Data', 'Login Data For Account']) write(`Default/${name}`, TABLE, counted)
  await expect(importFrom('Default')).rejects.toThrow('Import at most 10000 logins.')
})

test.each([
  ['echo keychain-no-ui-session >&2; exit 1', 'cannot show macOS authorization dialogs'],
  ['echo secret; echo keychain-status:-128 >&2; exit 1', 'was cancelled or denied'],
  ['echo keychain-status:-7 >&2; exit 1', 'Chrome Keychain access failed (macOS -7).'],
  ['echo secret >&2; exit 1', 'The Chrome import helper could not finish.'],
  ['', 'Chrome passwords could not be decrypted.'],
  [undefined, 'The Chrome import helper is missing.'],
])('a key program that does "%s" is explained without its output', async (script, reason) => {
  write('Default/Login Data', TABLE, insert('https://a.test', 'a', encrypted('one')))
  if (script === undefined) rmSync(keyProgram)
  else writeKeyProgram(script)
  const failure = await importFrom('Default').catch((error: Error) => error.message)
  expect(failure).toContain(reason)
  expect(failure).toMatch(/ No passwords were imported\.$/)
  expect(failure).not.toContain('secret')
})

/** Keeps the database open, as a running Chrome does. */
function openChrome(database: string): { run(...statements: string[]): Promise<void> } {
  const chrome: ChildProcess = spawn(SQLITE, [join(folder, database)])
  onTestFinished(async () => {
    chrome.kill('SIGKILL')
    await once(chrome, 'exit')
  })
  return {
    async run(...statements) {
      chrome.stdin!.write(`${statements.join(';\n')};\n.print done\n`)
      for await (const text of chrome.stdout!) if (String(text).includes('done')) return
    },
  }
}
