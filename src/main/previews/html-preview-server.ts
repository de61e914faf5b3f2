import { randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { escapeMarkup } from '../../domain/escape-markup'
import { baseName, parentFolderPath } from '../../domain/files/paths'
import {
  htmlPreviewAssetPath,
  htmlPreviewContentType,
  htmlPreviewToken,
} from '../../domain/previews/html-preview'
import { parseWebAddress } from '../../domain/web-address'
import { t } from '../../locales/i18n'

/** Gives a file's size first, then its content piece by piece. */
export type ReadAsset = (
  path: string,
  begin: (size: number) => unknown,
  write: (chunk: Uint8Array) => Promise<void>,
) => Promise<void>

interface HtmlPreviewGrant {
  /** The machine and the HTML file. */
  key: string
  windowId: number
  /** The folder of the HTML file, with all that the page may load. */
  root: string
  read: ReadAsset
}

const grants = new Map<string, HtmlPreviewGrant>()
/** By the token of a preview that has ended, the one in its place. An old token only leads tabs on. */
const successors = new Map<string, string>()
let starting: Promise<number> | undefined
let port: number | undefined

/**
 * Gives the web address under which this page's preview of the file can be seen. Tabs that have kept an earlier one,
 * which has ended, are led there.
 */
export async function publishHtmlPreview(
  connectionKey: string,
  path: string,
  windowId: number,
  read: ReadAsset,
  earlierURL: string,
): Promise<string> {
  starting ??= startServer()
  starting.catch(() => {
    starting = undefined
  })
  port = await starting
  const key = `${connectionKey}\0${path}`
  const published = [...grants].find(([, grant]) => grant.key === key && grant.windowId === windowId)
  const token = published?.[0] ?? randomBytes(16).toString('hex')
  if (!published) grants.set(token, { key, windowId, root: parentFolderPath(path), read })
  const earlier = tokenOf(earlierURL)
  if (earlier && !grants.has(earlier)) successors.set(earlier, token)
  return `http://${token}.localhost:${port}/${encodeURIComponent(baseName(path))}`
}

/** Where a tab finds the page of this address now. */
export function presentAddress(url: string): string {
  const successor = successors.get(tokenOf(url) ?? '')
  return successor ? url.replace(parseWebAddress(url)!.host, `${successor}.localhost:${port}`) : url
}

/** The file whose preview has this address. */
export function previewedPath(url: string): string | undefined {
  return grants.get(tokenOf(url) ?? '')?.key.split('\0')[1]
}

/** Where this host is served, if it is that of a preview. */
export function htmlPreviewPort(host: string): number | undefined {
  return grants.has(htmlPreviewToken(host) ?? '') ? port : undefined
}

export function releaseHtmlPreviewsOfWindow(windowId: number): void {
  for (const [token, grant] of grants) if (grant.windowId === windowId) grants.delete(token)
}

function tokenOf(url: string): string | undefined {
  return htmlPreviewToken(parseWebAddress(url)?.host)
}

async function startServer(): Promise<number> {
  const server = createServer(answer).unref()
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve)
  })
  return (server.address() as AddressInfo).port
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const grant = grants.get(htmlPreviewToken(request.headers.host) ?? '')
  if (!grant) return refuse(response, 404, 'text/html; charset=utf-8', expiredPage())
  if (request.method !== 'GET' && request.method !== 'HEAD') {
    return refuse(response, 405, 'text/plain; charset=utf-8', 'Method not allowed')
  }
  const path = htmlPreviewAssetPath(grant.root, request.url ?? '/')
  try {
    if (path === undefined) throw new Error('The path leads out of the preview.')
    await grant.read(
      path,
      size => response.headersSent || begin(response, 200, htmlPreviewContentType(path), size),
      chunk => write(response, chunk),
    )
    response.end()
  } catch {
    // Half a file must not pass for a whole one.
    if (response.headersSent) response.destroy()
    else refuse(response, 404, 'text/plain; charset=utf-8', 'Not found')
  }
}

function refuse(response: ServerResponse, status: number, contentType: string, body: string): void {
  begin(response, status, contentType, Buffer.byteLength(body))
  response.end(body)
}

function begin(response: ServerResponse, status: number, contentType: string, size: number): void {
  response.writeHead(status, {
    'content-type': contentType,
    'content-length': size,
    'cache-control': 'no-store',
    'x-content-type-options': 'nosniff',
    // The address is all that protects the preview. Other sites must not learn it.
    'referrer-policy': 'no-referrer',
  })
}

/** Waits until the browser has taken the piece, or has gone. */
function write(response: ServerResponse, chunk: Uint8Array): Promise<void> {
  return new Promise((resolve, reject) => {
    response.write(chunk, failure => (failure ? reject(failure) : resolve()))
  })
}

function expiredPage(): string {
  const [title, body] = [t('browser.htmlPreview.expiredTitle'), t('browser.htmlPreview.expiredBody')]
  return `<!doctype html><meta charset="utf-8"><title>${escapeMarkup(title)}</title><p>${escapeMarkup(body)}</p>`
}
