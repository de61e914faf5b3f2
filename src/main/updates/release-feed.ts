import { createHash, verify } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { gt, prerelease, valid } from 'semver'
import { errorMessage, toError } from '../../domain/error-message'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import type { DownloadProgress } from '../../domain/updates/application-update'

/** Where releases are published, and the key by which they are known. */
export interface ReleaseFeed {
  /** Without a slash at its end. Below it, each processor architecture has a folder. */
  address: string
  publicKey: string
}

export interface Release {
  version: string
  /** The archive's name, beside the manifest. */
  file: string
  size: number
  /** In base64. */
  sha512: string
}

const MANIFEST = 'linux.json'
const MANIFEST_LIMIT_MS = 30_000
const MANIFEST_MAXIMUM_BYTES = 64 * 1024
const SILENCE_LIMIT_MS = 60_000
const PROGRESS_STEP_MS = 100

/** The release that the feed offers, when it is newer than what runs. */
export async function findNewerRelease(
  feed: ReleaseFeed,
  runningVersion: string,
): Promise<Release | undefined> {
  const release = verifiedRelease(await readManifest(feed), feed.publicKey)
  return gt(release.version, runningVersion) && !prerelease(release.version) ? release : undefined
}

/** Leaves the release's archive under `path`. Rejects when it is not byte for byte the one that was signed. */
export async function downloadRelease(
  feed: ReleaseFeed,
  { file, size, sha512 }: Release,
  path: string,
  onProgress: (progress: DownloadProgress) => void,
): Promise<void> {
  const silence = new AbortController()
  const timer = setTimeout(() => silence.abort(new Error('The download has stalled.')), SILENCE_LIMIT_MS)
  const hash = createHash('sha512')
  const startedAt = performance.now()
  let reportedAt = startedAt
  let transferred = 0

  async function* check(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      timer.refresh()
      hash.update(chunk)
      transferred += chunk.length
      if (transferred > size) break
      const now = performance.now()
      if (now - reportedAt >= PROGRESS_STEP_MS) {
        reportedAt = now
        onProgress({ transferred, total: size, bytesPerSecond: (transferred * 1000) / (now - startedAt) })
      }
      yield chunk
    }
  }

  try {
    await pipeline(await fetchFrom(feed, file, silence.signal), check, createWriteStream(path))
  } catch (failure) {
    throw new Error(`The update cannot be downloaded: ${reasonOf(failure)}`)
  } finally {
    clearTimeout(timer)
  }
  if (transferred !== size || hash.digest('base64') !== sha512) {
    throw new Error('The downloaded update is not the one that was published.')
  }
}

async function readManifest(feed: ReleaseFeed): Promise<string> {
  try {
    const chunks: Uint8Array[] = []
    let receivedBytes = 0
    for await (const chunk of await fetchFrom(feed, MANIFEST, AbortSignal.timeout(MANIFEST_LIMIT_MS))) {
      receivedBytes += chunk.length
      if (receivedBytes > MANIFEST_MAXIMUM_BYTES) throw new Error('It is too long.')
      chunks.push(chunk)
    }
    return Buffer.concat(chunks).toString()
  } catch (failure) {
    throw new Error(`The update feed cannot be read: ${reasonOf(failure)}`)
  }
}

/** Nothing in the manifest is looked at before its signature has proved right. */
function verifiedRelease(manifest: string, publicKey: string): Release {
  const signed = parseJson(manifest)
  if (!isPlainRecord(signed) || typeof signed.release !== 'string' || typeof signed.signature !== 'string') {
    throw new Error('The update feed is damaged.')
  }
  if (!verify(null, Buffer.from(signed.release), publicKey, Buffer.from(signed.signature, 'base64'))) {
    throw new Error('The update feed is not signed with the key of this application.')
  }
  const release = parseJson(signed.release)
  if (!isRelease(release)) throw new Error('The update feed names no release that this version understands.')
  return release
}

function isRelease(value: unknown): value is Release {
  if (!isPlainRecord(value)) return false
  const { version, file, size, sha512 } = value
  return (
    typeof version === 'string' &&
    valid(version) === version &&
    typeof file === 'string' &&
    Number.isSafeInteger(size) &&
    typeof sha512 === 'string'
  )
}

async function fetchFrom({ address }: ReleaseFeed, file: string, signal: AbortSignal): Promise<Readable> {
  const url = new URL(`${address}/${process.arch}/${encodeURIComponent(file)}`)
  const isOnThisComputer = url.protocol === 'http:' && url.hostname === '127.0.0.1'
  if (url.protocol !== 'https:' && !isOnThisComputer) throw new Error('Updates are fetched over HTTPS only.')
  const response = await fetch(url, { signal, redirect: 'error' })
  if (!response.ok) throw new Error(`${url} answers with ${response.status}.`)
  // Once memory has been tidied up, a fetch no longer hears its signal: what is received has to listen itself.
  return Readable.fromWeb(response.body!, { signal })
}

/** What was wrong with a connection stands only in the cause. */
function reasonOf(failure: unknown): string {
  const { cause } = toError(failure)
  return errorMessage(cause instanceof Error && cause.message ? cause : failure)
}
