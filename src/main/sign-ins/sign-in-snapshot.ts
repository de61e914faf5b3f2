/*
 * Turns the cookies and storage files of a partition into one JSON buffer, and such a buffer back
 * into a filled partition. On the way out, exportSnapshot collects and writeSnapshot encodes; on
 * the way in, readSnapshot checks and decodes before importSnapshot stores anything. A wrong
 * overall shape rejects the whole snapshot, while a single unusable cookie or file is only left
 * out.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { JsonValues } from '../../domain/json-values'
import { isPlainRecord } from '../../domain/plain-record'
import type { Cookie } from '../../shell/cookie'
import type { Partition } from '../../shell/partitions'
import { copyStorage, placeStorage, type StorageFiles } from './site-storage'

/** Chromium keeps a few thousand cookies, each of a dozen values. */
const MOST_VALUES = 500_000
/**
 * Other work gets a turn after each piece: 10 MiB are counted in three.
 */
const PIECE_BYTES = 4 * 1024 * 1024

/** What a profile's sites know their user by, as it travels between computers. */
export interface SignInSnapshot {
  cookies: Cookie[]
  storage: StorageFiles
  /** Some of the storage was too large to travel. */
  storageOmitted: boolean
}

export function emptySnapshot(): SignInSnapshot {
  return { cookies: [], storage: new Map(), storageOmitted: false }
}

/**
 * The caller reads the cookies itself, so that it can compare the same list with its last save.
 * Rejects when the storage keeps changing during the copy.
 */
export async function exportSnapshot(stored: Partition, cookies: Cookie[]): Promise<SignInSnapshot> {
  const { files, omitted } = await copyStorage(await stored.folder())
  return { cookies, storage: files, storageOmitted: omitted }
}

/** Into a partition that no page has used. */
export async function importSnapshot(stored: Partition, { cookies, storage }: SignInSnapshot): Promise<void> {
  await placeStorage(await stored.folder(), storage)
  await stored.addCookies(cookies)
}

/** In small steps, since keys wait meanwhile. */
export async function writeSnapshot({ cookies, storage, storageOmitted }: SignInSnapshot): Promise<Buffer> {
  // The JSON is put together by hand, so that each file is encoded in a step of its own.
  const parts = [Buffer.from(`{"version":1,"cookies":${JSON.stringify(cookies.map(recordOf))},"storage":{`)]
  for (const [path, content] of storage) {
    // Only the opening part is there before the first file, which therefore gets no comma.
    const comma = parts.length > 1 ? ',' : ''
    // Paths need escaping, base64 does not.
    parts.push(Buffer.from(`${comma}${JSON.stringify(path)}:"${content.toString('base64')}"`))
    await nextTurn()
  }
  parts.push(Buffer.from(`},"storageOmitted":${storageOmitted}}`))
  return Buffer.concat(parts)
}

/** In steps, too. */
export async function readSnapshot(content: Uint8Array): Promise<SignInSnapshot> {
  // Counts on the raw bytes, so that too many values are refused before JSON.parse builds them
  // all.
  const values = new JsonValues()
  for (let start = 0; start < content.length; start += PIECE_BYTES) {
    values.add(content.subarray(start, start + PIECE_BYTES))
    if (values.count > MOST_VALUES) throw damaged()
    await nextTurn()
  }
  const text = new TextDecoder().decode(content)
  await nextTurn()
  const value: unknown = JSON.parse(text)
  // Must match the version that writeSnapshot puts in.
  if (!isPlainRecord(value) || value.version !== 1) throw damaged()
  const { cookies, storage, storageOmitted } = value
  if (!Array.isArray(cookies) || !isPlainRecord(storage)) throw damaged()
  const files = new Map<string, Buffer>()
  for (const [path, encoded] of Object.entries(storage)) {
    if (typeof encoded !== 'string') continue
    await nextTurn()
    // The paths are still unchecked here; placeStorage decides which of them it writes.
    files.set(path, Buffer.from(encoded, 'base64'))
  }
  return { cookies: cookies.flatMap(readCookie), storage: files, storageOmitted: storageOmitted === true }
}

function damaged(): Error {
  return new Error("The machine's sign-in snapshot is damaged.")
}

/**
 * A domain without a leading dot belongs to one host: 'a.test' gives hostOnly true, '.a.test'
 * false. JSON.stringify leaves out the fields that are undefined, such as the expiry of a session
 * cookie.
 */
function recordOf({ name, value, domain, path, secure, httpOnly, expires, sameSite, partitionKey }: Cookie) {
  return {
    name,
    value,
    domain,
    hostOnly: !domain.startsWith('.'),
    path,
    secure,
    httpOnly,
    session: expires === undefined,
    expirationDate: expires,
    sameSite,
    partitionKey,
  }
}

/** Chromium refuses what it does not understand of the rest. */
function readCookie(record: unknown): Cookie[] {
  // An empty list makes flatMap drop the record.
  if (!isPlainRecord(record)) return []
  const { name, value, domain, path, session, expirationDate, sameSite, partitionKey } = record
  if (typeof name !== 'string' || typeof domain !== 'string' || typeof path !== 'string') return []
  // The dot comes off first and returns unless hostOnly is true, so 'a.test' and '.a.test' both
  // become '.a.test' for a wide cookie, never '..a.test'.
  const host = domain.replace(/^\./, '')
  return [
    {
      name,
      value: String(value ?? ''),
      domain: record.hostOnly === true ? host : `.${host}`,
      path,
      secure: record.secure === true,
      httpOnly: record.httpOnly === true,
      ...(session !== true && typeof expirationDate === 'number' && { expires: expirationDate }),
      ...(sameSite ? { sameSite: sameSite as Cookie['sameSite'] } : {}),
      ...(partitionKey ? { partitionKey: partitionKey as Cookie['partitionKey'] } : {}),
    },
  ]
}
