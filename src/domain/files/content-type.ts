/**
 * Finds a file's content type by its extension, with a look at the first bytes where the type
 * claims to be text, and sorts types by how they are read. Of the types given out here, only
 * application/octet-stream is neither streamed nor read whole.
 */
export const PARQUET_CONTENT_TYPE = 'application/vnd.apache.parquet'

/**
 * Written by type and turned round into a map from extension to type, so an extension listed twice
 * would get the later type. Extensions must be in lower case to be found.
 */
const TYPES = new Map(
  Object.entries({
    'image/png': 'png apng',
    'image/jpeg': 'jpg jpeg',
    'image/gif': 'gif',
    'image/webp': 'webp',
    'image/avif': 'avif',
    'image/heic': 'heic',
    'image/bmp': 'bmp',
    'image/x-icon': 'ico',
    'image/svg+xml': 'svg',
    'application/pdf': 'pdf',
    'audio/mpeg': 'mp3',
    'audio/mp4': 'm4a',
    'audio/aac': 'aac',
    'audio/wav': 'wav',
    'audio/flac': 'flac',
    'audio/ogg': 'ogg oga opus',
    'video/mp4': 'mp4 m4v',
    'video/quicktime': 'mov',
    'video/webm': 'webm',
    'video/ogg': 'ogv',
    'video/x-matroska': 'mkv',
    [PARQUET_CONTENT_TYPE]: 'parquet',
    markdown: 'md markdown',
    json: 'json',
    csv: 'csv',
  }).flatMap(([type, extensions]) => extensions.split(' ').map(extension => [extension, type] as const)),
)

/** By its name where that tells, else by its first bytes. What holds a NUL is no text, whatever its name. */
export function contentTypeOf(path: string, start: Uint8Array): string {
  const type = TYPES.get(extensionOf(path)) ?? 'text/plain'
  // Only text is tested: a PNG with NULs stays image/png, while a .csv with one becomes
  // application/octet-stream.
  return isTextType(type) && start.includes(0) ? 'application/octet-stream' : type
}

export function isTextType(contentType: string): boolean {
  return ['text/plain', 'markdown', 'json', 'csv'].includes(contentType)
}

export function isImageContentType(contentType: string): boolean {
  return contentType === 'image' || contentType.startsWith('image/')
}

export function isPdfContent(contentType: string): boolean {
  return contentType === 'pdf' || contentType === 'application/pdf'
}

export function isMediaContentType(contentType: string): boolean {
  return /^(?:video|audio)\//.test(contentType)
}

/** Pages read these in pieces, as they need them. */
export function isStreamedContentType(contentType: string): boolean {
  return isMediaContentType(contentType) || contentType === PARQUET_CONTENT_TYPE
}

export function isReadWhole(contentType: string): boolean {
  return isTextType(contentType) || isImageContentType(contentType) || isPdfContent(contentType)
}

/** In lower case and without its dot. */
export function extensionOf(path: string): string {
  const dot = path.lastIndexOf('.')
  // The dot must stand in the last part of the path: "/a.b/c" has no extension, and "/x/.env" has
  // "env".
  return dot > path.lastIndexOf('/') ? path.slice(dot + 1).toLowerCase() : ''
}
