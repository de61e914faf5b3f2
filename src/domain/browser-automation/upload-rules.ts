import { cleanFilePath } from '../files/paths'
import { quoted } from '../prompts/quoted'

/** Folders whose files no agent may give to a page: keys, credentials and keychains. */
const PROTECTED = [['.ssh'], ['.gnupg'], ['.aws'], ['.config', 'gcloud'], ['library', 'keychains']]

export const UPLOAD_MAX_FILES = 20
const UPLOAD_MAX_BYTES = 4 * 1024 ** 3
/** What other machines have given to pages lies on this computer's disk until those close. */
export const MOST_STAGED_BYTES = 2 * UPLOAD_MAX_BYTES

export const DUPLICATE_UPLOADS = 'Duplicate upload paths are not allowed.'

/** Checks an absolute path and gives its plain form. `ownFolder` is this application's data. */
export function requireUploadPath(value: unknown, ownFolder?: string): string {
  if (typeof value !== 'string' || !value.startsWith('/') || value.includes('\0')) {
    throw new Error('Upload paths must be absolute paths on the agent machine.')
  }
  const path = cleanFilePath(value)
  const parts = path.toLowerCase().split('/')
  const isOwn = ownFolder !== undefined && `${path}/`.startsWith(`${ownFolder}/`)
  const isProtected = PROTECTED.some(folder =>
    parts.some((_, index) => folder.every((name, offset) => parts[index + offset] === name)),
  )
  if (isOwn || isProtected) throw new Error(`Upload from a protected directory is not allowed: ${value}`)
  return path
}

export function requireUploadSize(size: number): number {
  if (!Number.isSafeInteger(size) || size < 0 || size > UPLOAD_MAX_BYTES) {
    throw new Error('Upload files must be at most 4 GiB each.')
  }
  return size
}

/** Only for what a file input accepts. Nobody looks into the files for it. */
const MIME_BY_EXTENSION: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.ico': 'image/x-icon',
  '.tif': 'image/tiff',
  '.tiff': 'image/tiff',
  '.heic': 'image/heic',
  '.pdf': 'application/pdf',
  '.txt': 'text/plain',
  '.csv': 'text/csv',
  '.json': 'application/json',
  '.zip': 'application/zip',
  '.mp4': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.html': 'text/html',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
}

/** What a page asks of the files for one of its inputs. */
export interface FileInputRules {
  multiple: boolean
  accept: string
}

export function requireAcceptedFiles(names: readonly string[], { multiple, accept }: FileInputRules): void {
  if (!multiple && names.length > 1) throw new Error('This file input accepts only one file.')
  const pieces = accept.split(',').flatMap(piece => piece.trim().toLowerCase() || [])
  const isAccepted = (name: string) => pieces.some(piece => matches(name.toLowerCase(), piece))
  if (pieces.length > 0 && !names.every(isAccepted)) {
    throw new Error(`Files do not match this input's accept=${quoted(accept)}.`)
  }
}

function matches(name: string, piece: string): boolean {
  if (piece.startsWith('.')) return name.endsWith(piece)
  const type = MIME_BY_EXTENSION[/[^.](\.[^.]*)$/.exec(name)?.[1] ?? ''] ?? ''
  return piece.endsWith('/*') ? type.startsWith(piece.slice(0, -1)) : type === piece
}
