/** The last named part of a path, or the path itself when it has none. */
export function baseName(path: string): string {
  return path.split('/').findLast(part => part !== '') ?? path
}

/** The folder around an absolute path. "/" has none around it and is its own. */
export function parentFolderPath(path: string): string {
  return path.replace(/\/+$/, '').replace(/\/[^/]*$/, '') || '/'
}

/** Joins with the separator that the folder is written with. */
export function joinPath(folder: string, relativePath: string): string {
  return folder.replace(/[/\\]+$/, '') + pathSeparatorOf(folder) + relativePath.replace(/^[/\\]+/, '')
}

export function isAbsolutePathText(text: string): boolean {
  return /^(?:\/|[a-z]:[/\\])/i.test(text)
}

export function pathSeparatorOf(path: string): '/' | '\\' {
  return path.includes('\\') && !path.includes('/') ? '\\' : '/'
}

/** "/" and the root of a drive keep theirs. */
export function trimTrailingSeparators(path: string): string {
  return isRoot(path) ? path : path.replace(/[/\\]+$/, '')
}

export function withTrailingSeparator(path: string): string {
  return isRoot(path) ? path : path + pathSeparatorOf(path)
}

/** The form in which paths are compared. Only paths on a drive ignore upper and lower case. */
export function comparablePath(path: string): string {
  const trimmed = trimTrailingSeparators(path)
  return /^[a-z]:/i.test(trimmed) ? trimmed.toLowerCase() : trimmed
}

function isRoot(path: string): boolean {
  return /^(?:\/|[a-z]:[/\\])$/i.test(path)
}
