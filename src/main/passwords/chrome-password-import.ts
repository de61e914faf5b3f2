import { execFile } from 'node:child_process'
import { createDecipheriv, pbkdf2Sync } from 'node:crypto'
import { readFile, realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { parseJson } from '../../domain/parse-json'
import { loginOrigin } from '../../domain/passwords/login-origin'
import { isPassword, isUsername, type LoginInput } from '../../domain/passwords/saved-login'
import { isPlainRecord } from '../../domain/plain-record'
import { t } from '../../locales/i18n'
import {
  inspect,
  isMissing,
  MAX_DATABASE_BYTES,
  withChromeDatabaseSnapshot,
} from './chrome-database-snapshot'
import { readChromeKey } from './chrome-key'

const MAX_LOGINS = 10_000
const MAX_LOCAL_STATE_BYTES = 16 * 1024 * 1024
const LONGEST_PROFILE_NAME = 200
const SQLITE = '/usr/bin/sqlite3'
const SQLITE_LIMIT_MS = 10_000
const MAX_CHECK_BYTES = 4096
const MAX_ROWS_BYTES = 32 * 1024 * 1024
const LONGEST_ENCRYPTED_DIGITS = 128_000
/** Chrome keeps the logins of an account apart from those of the computer. */
const DATABASES = ['Login Data', 'Login Data For Account']

const LOGIN_QUERY = `SELECT origin_url, username_value, hex(password_value) AS encrypted FROM logins
  WHERE blacklisted_by_user = 0 AND scheme = 0 AND length(password_value) > 0
  AND (origin_url LIKE 'https://%' OR origin_url LIKE 'http://%') LIMIT ${MAX_LOGINS + 1}`

/** The published format of Chrome on macOS: "v10", and then AES-128-CBC under a key made from its passphrase. */
const VALUE_PREFIX = 'v10'
const KEY_SALT = 'saltysalt'
const KEY_ROUNDS = 1003
const KEY_BYTES = 16
const VECTOR = Buffer.alloc(16, ' ')

interface ChromeProfile {
  /** The name of its folder. */
  id: string
  name: string
}

interface ChromeLoginRow {
  origin_url: unknown
  username_value: unknown
  /** In hexadecimal digits. */
  encrypted: unknown
}

/** The profiles of a Chrome, in its own order. Neither its logins nor its key are touched. */
export async function chromeProfiles(dataFolder: string): Promise<ChromeProfile[]> {
  const cache = await readProfileCache(join(dataFolder, 'Local State'))
  return Object.entries(cache)
    .filter(([id]) => validProfileId(id))
    .map(([id, profile]) => {
      const name = isPlainRecord(profile) && typeof profile.name === 'string' ? profile.name : id
      return { id, name: name.slice(0, LONGEST_PROFILE_NAME) }
    })
}

/** Gives every login of the profile or fails. The program that knows Chrome's key runs only when there are any. */
export async function importChromeLogins(
  dataFolder: string,
  profileId: string,
  keyProgram: string,
): Promise<LoginInput[]> {
  const rows = await readChromeLogins(dataFolder, profileId)
  if (rows.length === 0) return []
  const passphrase = await readChromeKey(keyProgram)
  try {
    return decryptChromeLogins(rows, passphrase)
  } finally {
    passphrase.fill(0)
  }
}

async function readChromeLogins(dataFolder: string, profileId: string): Promise<ChromeLoginRow[]> {
  const isListed = (await chromeProfiles(dataFolder)).some(({ id }) => id === profileId)
  if (!isListed) throw new Error(t('browser.passwordImport.errors.selectProfile'))
  const folder = await realpath(join(dataFolder, profileId))
  if (folder !== join(await realpath(dataFolder), profileId)) {
    throw new Error(t('browser.passwordImport.errors.profileNotLocal'))
  }
  const rows: ChromeLoginRow[] = []
  for (const name of DATABASES) {
    const database = join(folder, name)
    if (!(await isReadableDatabase(database))) continue
    rows.push(...(await withChromeDatabaseSnapshot(database, queryLogins)))
    requireFew(rows)
  }
  return rows
}

function decryptChromeLogins(rows: readonly ChromeLoginRow[], passphrase: Uint8Array): LoginInput[] {
  requireFew(rows)
  const key = pbkdf2Sync(passphrase, KEY_SALT, KEY_ROUNDS, KEY_BYTES, 'sha1')
  try {
    return rows.map(row => decryptLogin(row, key))
  } catch {
    throw new Error(t('browser.passwordImport.errors.decryptFailed'))
  } finally {
    key.fill(0)
  }
}

async function readProfileCache(path: string): Promise<Record<string, unknown>> {
  try {
    const isSmall = (await stat(path)).size <= MAX_LOCAL_STATE_BYTES
    const state = isSmall ? parseJson(await readFile(path, 'utf8')) : undefined
    const profile = isPlainRecord(state) && state.profile
    if (isPlainRecord(profile) && isPlainRecord(profile.info_cache)) return profile.info_cache
  } catch (error) {
    if (isMissing(error)) return {}
  }
  throw new Error(t('browser.passwordImport.errors.profilesUnreadable'))
}

function validProfileId(id: string): boolean {
  return /^(Default|Profile [0-9]+)$/.test(id)
}

/** False when there is none. */
async function isReadableDatabase(path: string): Promise<boolean> {
  try {
    const file = await inspect(path)
    if (!file) return false
    if (file.isFile() && file.size <= MAX_DATABASE_BYTES) return true
  } catch {
    // It says no more to the user than a wrong kind of file.
  }
  throw new Error(t('browser.passwordImport.errors.databaseUnreadable'))
}

async function queryLogins(copy: string): Promise<ChromeLoginRow[]> {
  let output: string
  try {
    // May write, so that SQLite brings a pending journal into the copy.
    const check = await sqlite(MAX_CHECK_BYTES, copy, 'PRAGMA quick_check(1)')
    if (check.trim() !== 'ok') throw new Error(check)
    output = await sqlite(MAX_ROWS_BYTES, '-readonly', '-json', copy, LOGIN_QUERY)
  } catch {
    throw new Error(t('browser.passwordImport.errors.databaseUnsupported'))
  }
  const rows = output.trim() === '' ? [] : parseJson(output)
  if (!Array.isArray(rows)) throw new Error(t('browser.passwordImport.errors.invalidResult'))
  return rows
}

async function sqlite(maxBuffer: number, ...words: string[]): Promise<string> {
  // The user's own start-up file may change what is written.
  const all = ['-init', '/dev/null', ...words]
  return (await promisify(execFile)(SQLITE, all, { timeout: SQLITE_LIMIT_MS, maxBuffer })).stdout
}

function requireFew(rows: readonly unknown[]): void {
  if (rows.length > MAX_LOGINS)
    throw new Error(t('browser.passwordImport.errors.tooMany', { max: MAX_LOGINS }))
}

function decryptLogin({ origin_url, username_value, encrypted }: ChromeLoginRow, key: Buffer): LoginInput {
  const isHexadecimal = typeof encrypted === 'string' && /^([0-9a-f]{2})+$/i.test(encrypted)
  if (!isHexadecimal || encrypted.length > LONGEST_ENCRYPTED_DIGITS) throw new Error('The value is damaged.')
  const value = Buffer.from(encrypted, 'hex')
  if (value.toString('latin1', 0, VALUE_PREFIX.length) !== VALUE_PREFIX) throw new Error('Unknown format.')
  const decipher = createDecipheriv('aes-128-cbc', key, VECTOR)
  const plain = decipher.update(value.subarray(VALUE_PREFIX.length))
  let end = Buffer.alloc(0)
  try {
    end = decipher.final()
    const password = readText(plain, end)
    if (!isPassword(password) || !isUsername(username_value)) throw new Error('The login is unusable.')
    return { origin: loginOrigin(String(origin_url)), username: username_value, password }
  } finally {
    plain.fill(0)
    end.fill(0)
  }
}

function readText(...parts: Buffer[]): string {
  const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })
  return parts.map(part => decoder.decode(part, { stream: true })).join('') + decoder.decode()
}
