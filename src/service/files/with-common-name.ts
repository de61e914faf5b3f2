import type { Dirent } from 'node:fs'

/**
 * Under the name that people type and Git tells. The Finder stores "ü" as two characters, and a Mac's disk finds a file by
 * both spellings.
 */
export function withCommonName(entry: Dirent): Dirent {
  if (process.platform === 'darwin') entry.name = entry.name.normalize()
  return entry
}
