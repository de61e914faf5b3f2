/*
 * Keeps a map from random tokens to files on this computer and answers requests for them with the
 * whole file or one piece. Publishing adds a grant, answering looks it up, and releasing by
 * address or by window removes it, after which the address gets a 404. The drawing page has a
 * fixed address and needs no grant.
 */
import { randomUUID } from 'node:crypto'
import { open, stat } from 'node:fs/promises'
import { DRAWING_PAGE } from '../../domain/previews/drawing-page'
import { mediaByteRange } from '../../domain/previews/media-byte-range'
import type { MediaAnswer } from '../../shell/files'
import { drawingPage } from './drawing-page'

const PREFIX = 'quillfen-media://file/'

interface MediaGrant {
  /** On this computer. */
  path: string
  mimeType: string
  windowId: number
}

/** By their tokens. An address that is not granted leads nowhere. */
const grants = new Map<string, MediaGrant>()

/** Gives the page an address for the file, another one at every call. */
export function publishMediaFile(path: string, mimeType: string, windowId: number): string {
  const token = randomUUID()
  grants.set(token, { path, mimeType, windowId })
  return PREFIX + token
}

/** Leaves the addresses of other pages alone. */
export function releaseMediaFile(address: string, windowId: number): void {
  const token = address.startsWith(PREFIX) ? address.slice(PREFIX.length) : ''
  if (grants.get(token)?.windowId === windowId) grants.delete(token)
}

export function releaseMediaFilesOfWindow(windowId: number): void {
  // A Map may lose its current entry during a loop without skipping the next.
  for (const [token, grant] of grants) if (grant.windowId === windowId) grants.delete(token)
}

export function isMediaFileActive(path: string): boolean {
  return [...grants.values()].some(grant => grant.path === path)
}

/** Reads the file afresh at every request. */
export async function answerMediaRequest(address: string, range: string | null): Promise<MediaAnswer> {
  if (address === DRAWING_PAGE) return drawingPage()
  // The whole address has to match, so an added query, capitals or another host leave no token and
  // end in the 404 below.
  const token = /^quillfen-media:\/\/file\/([0-9a-f-]+)$/.exec(address)?.[1]
  const grant = grants.get(token ?? '')
  const found = grant && (await stat(grant.path).catch(() => undefined))
  if (!found?.isFile() || !Number.isSafeInteger(found.size)) return { status: 404, headers: {} }

  const { size } = found
  const bytes = mediaByteRange(range, size)
  if (!bytes) return { status: 416, headers: { 'content-range': `bytes */${size}` } }
  // The file may vanish between stat and open. That also gives a 404 instead of a rejected
  // promise.
  const file = await open(grant!.path).catch(() => undefined)
  if (!file) return { status: 404, headers: {} }
  // Both ends are inclusive: bytes 10 to 19 make a content-length of 10.
  const { start, end } = bytes
  return {
    status: range === null ? 200 : 206,
    headers: {
      'content-type': grant!.mimeType,
      'content-length': String(end - start + 1),
      'accept-ranges': 'bytes',
      'cache-control': 'no-store',
      ...(range !== null && { 'content-range': `bytes ${start}-${end}/${size}` }),
    },
    body: file.createReadStream({ start, end }),
  }
}
