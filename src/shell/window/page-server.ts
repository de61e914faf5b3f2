import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import { type WebSocket, WebSocketServer } from 'ws'
import { APP_ORIGIN, PAGE_HOST, webAppManifest } from '../chromium/web-app'
import { DIALOG_PAGE } from '../dialogs/dialog-page'
import dialogStyles from '../dialogs/dialog-page.css?inline'

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
}

interface PageServerSettings {
  name: string
  version: string
  pages: string
  /** The only page that may use the microphone. */
  recordingPage: string
  /** What takes the connection of the page that has the token. */
  acceptorOf: (token: string) => ((socket: WebSocket) => void) | undefined
}

/**
 * Delivers the built pages and takes the connections of window pages. Every program of this computer can read
 * the files; a connection needs the application's origin and a page's token.
 */
export async function startPageServer(settings: PageServerSettings): Promise<number> {
  const { name, version, pages } = settings
  const ownPages: Record<string, string> = {
    '/.well-known/manifest.webmanifest': webAppManifest(name, version),
    [`/${DIALOG_PAGE}`]: `<!doctype html><title>${name}</title><style>${dialogStyles}</style>`,
  }
  const server = createServer(async (request, response) => {
    if (!isOwnRequest(request)) return void response.writeHead(403).end()
    const path = decodePath(request)
    const content = ownPages[path] ?? (await fileContent(pages, path))
    response.writeHead(content === undefined ? 404 : 200, {
      'content-type': CONTENT_TYPES[extname(path)] ?? 'text/html; charset=utf-8',
      'cache-control': 'no-cache',
      // Chromium allows the microphone to the whole application at once.
      ...(path !== `/${settings.recordingPage}` && { 'permissions-policy': 'microphone=()' }),
    })
    response.end(content)
  })

  const sockets = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request, stream, head) => {
    const accept = settings.acceptorOf(decodePath(request).slice(1))
    if (request.headers.origin !== APP_ORIGIN || !accept) stream.destroy()
    else sockets.handleUpgrade(request, stream, head, accept)
  })

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve)
  })
  return (server.address() as AddressInfo).port
}

/**
 * A web site can have its own name lead to this computer, and sites in browser panes reach the pages' host. Chromium
 * fetches the application's files itself, on behalf of no document.
 */
function isOwnRequest({ headers }: IncomingMessage): boolean {
  const { host, 'sec-fetch-site': site, 'sec-fetch-dest': use } = headers
  return host === PAGE_HOST && site === 'none' && use === 'empty'
}

function decodePath(request: IncomingMessage): string {
  try {
    return decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname)
  } catch {
    return '/'
  }
}

async function fileContent(folder: string, path: string): Promise<Buffer | undefined> {
  try {
    // Normalising an absolute path leaves no way out of the folder.
    return await readFile(join(folder, normalize(path)))
  } catch {
    return undefined
  }
}
