import { extensionOf } from '../files/content-type'
import { childFilePath } from '../files/paths'
import { parseWebAddress } from '../web-address'

const CONTENT_TYPES = new Map(
  Object.entries({
    'text/html; charset=utf-8': 'html htm',
    'text/css; charset=utf-8': 'css',
    'text/javascript; charset=utf-8': 'js mjs',
    'application/json; charset=utf-8': 'json map',
    'text/plain; charset=utf-8': 'txt',
    'application/xml; charset=utf-8': 'xml',
    'image/svg+xml': 'svg',
    'image/png': 'png',
    'image/jpeg': 'jpg jpeg',
    'image/gif': 'gif',
    'image/webp': 'webp',
    'image/avif': 'avif',
    'image/x-icon': 'ico',
    'font/woff': 'woff',
    'font/woff2': 'woff2',
    'font/ttf': 'ttf',
    'font/otf': 'otf',
    'application/wasm': 'wasm',
    'video/mp4': 'mp4',
    'video/webm': 'webm',
    'audio/mpeg': 'mp3',
    'audio/wav': 'wav',
    'application/pdf': 'pdf',
  }).flatMap(([type, extensions]) => extensions.split(' ').map(extension => [extension, type] as const)),
)

export function isHtmlDocumentPath(path: string): boolean {
  return /\.html?$/i.test(path)
}

export function htmlPreviewContentType(path: string): string {
  return CONTENT_TYPES.get(extensionOf(path)) ?? 'application/octet-stream'
}

/** Whether such a file is there to be shown or run by pages. Others hold what somebody wants to know. */
export function isPartOfPages(path: string): boolean {
  return /^(?:image|font|audio|video|text\/(?:html|css|javascript)|application\/wasm)\b/.test(
    htmlPreviewContentType(path),
  )
}

/** Each preview has a host name of its own, which is its secret. */
export function htmlPreviewToken(host: string | undefined): string | undefined {
  return /^([0-9a-f]{32})\.localhost(?::\d+)?$/i.exec(host ?? '')?.[1]?.toLowerCase()
}

/** The file that a request means. None for a path that would lead out of the root. */
export function htmlPreviewAssetPath(root: string, requestTarget: string): string | undefined {
  const path = decodedPath(requestTarget)
  if (path === undefined || path.includes('\0')) return undefined
  const names = path.split('/').filter(name => name !== '' && name !== '.')
  if (names.includes('..')) return undefined
  if (names.length === 0 || path.endsWith('/')) names.push('index.html')
  return childFilePath(root, names.join('/'))
}

function decodedPath(requestTarget: string): string | undefined {
  try {
    return decodeURIComponent(parseWebAddress(`http://preview${requestTarget}`)!.pathname)
  } catch {
    return undefined
  }
}
