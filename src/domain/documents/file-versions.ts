import type { FileContent } from '../files/file-records'

/** Earlier services did not tell the disk. */
export function isSameRevision(one: string, other: string): boolean {
  return one.replace(DISK, '') === other.replace(DISK, '')
}

const DISK = /@\w+$/

/** Files that are not read whole have no revision. */
export function isSameFileVersion(one: FileContent, other: FileContent): boolean {
  if (one.revision && other.revision) return one.revision === other.revision
  return one.size === other.size && one.modifiedAtUnixMs === other.modifiedAtUnixMs
}

/** A move, or new permissions, give a file another revision and change none of its bytes. */
export function hasSameContent(one: Uint8Array, other: Uint8Array): boolean {
  return one.length > 0 && one.length === other.length && one.every((byte, index) => byte === other[index])
}

/** Before the revision of a file that its document was not opened from. No file has such a one, so a save asks first. */
const UNOPENED = 'unopened '

/** By now a document's path may lead to another file than the opened one, such as through a link in a merged update. */
export function markUnopened(found: FileContent, { resolvedPath, revision }: FileContent): FileContent {
  const isUnknown = resolvedPath === '' && !revision.startsWith(UNOPENED)
  if (isUnknown || found.resolvedPath === resolvedPath) return found
  return { ...found, resolvedPath, revision: found.revision && UNOPENED + found.revision }
}
