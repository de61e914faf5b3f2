/*
 * Turns a found path into a search entry whose subtitle is the folder it lies in, relative to the
 * searched one.
 */
import { baseName, containsFilePath } from '../../../../domain/files/paths'
import { shownName } from '../../../../domain/files/shown-name'
import type { SearchEntry } from '../search-entry'

/** A file that a search in the folder has found. */
export function fileEntry(path: string, folder: string, workspaceId: string | null): SearchEntry {
  // Without its trailing slash, root.length + 1 skips exactly the separator. For "/a/b/" and
  // "/a/b/c/d.ts" the relative path is "c/d.ts" and the subtitle "c"; for "/a/b/d.ts" it is "/".
  const root = folder.replace(/\/$/, '')
  const relativePath = containsFilePath(root, path) ? path.slice(root.length + 1) : path
  const name = baseName(path)
  return {
    id: `file:${path}`,
    kind: 'file',
    title: shownName(path),
    subtitle: relativePath.slice(0, -name.length - 1) || '/',
    keywords: [relativePath],
    local: true,
    action: { type: 'file', path, workspaceId },
  }
}
