import type { FileContent } from '../files/file-records'

/** Files that are not read whole have no revision. */
export function isSameFileVersion(one: FileContent, other: FileContent): boolean {
  if (one.revision && other.revision) return one.revision === other.revision
  return one.size === other.size && one.modifiedAtUnixMs === other.modifiedAtUnixMs
}

/** A move, or new permissions, give a file another revision and change none of its bytes. */
export function hasSameContent(one: Uint8Array, other: Uint8Array): boolean {
  return one.length > 0 && one.length === other.length && one.every((byte, index) => byte === other[index])
}
