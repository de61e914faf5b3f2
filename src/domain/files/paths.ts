/** The last named part of a path, or the path itself when it has none. */
export function baseName(path: string): string {
  return path.split('/').findLast(part => part !== '') ?? path
}

/** The folder around an absolute path. "/" has none around it and is its own. */
export function parentFolderPath(path: string): string {
  return path.replace(/\/+$/, '').replace(/\/[^/]*$/, '') || '/'
}

export function childFilePath(folder: string, name: string): string {
  return `${folder.replace(/\/+$/, '')}/${name}`
}

/** Whether the path is the parent itself or lies below it. "/ab" does not lie in "/a". */
export function containsFilePath(parent: string, path: string): boolean {
  // Asked for each of thousands of selected paths and each operation of a batch.
  if (parent.endsWith('/')) return path === parent || path.startsWith(childFilePath(parent, ''))
  return (path.length === parent.length || path[parent.length] === '/') && path.startsWith(parent)
}

/** The topmost of the paths, each once and in their order: a folder stands for everything in it. */
export function distinctFilePaths(paths: readonly string[]): string[] {
  const all = new Set(paths)
  const liesInAnother = (path: string): boolean => {
    const parent = parentFolderPath(path)
    return parent !== path && (all.has(parent) || liesInAnother(parent))
  }
  return [...all].filter(path => !liesInAnother(path))
}

/** Where a path is once `source` has moved to `destination`. */
export function relocatedFilePath(path: string, source: string, destination: string): string {
  return containsFilePath(source, path) ? destination + path.slice(source.length) : path
}

/** The root and every folder from there down to the path's parent. None for a path outside the root. */
export function ancestorFolderPaths(root: string, path: string): string[] {
  if (!containsFilePath(root, path)) return []
  const folders = [root]
  for (const name of path.slice(root.length).split('/').filter(Boolean).slice(0, -1)) {
    folders.push(childFilePath(folders.at(-1)!, name))
  }
  return folders
}

/** An absolute path without ".", "..", doubled and trailing slashes. */
export function cleanFilePath(path: string): string {
  const names: string[] = []
  for (const name of path.split('/')) {
    if (name === '..') names.pop()
    else if (name !== '' && name !== '.') names.push(name)
  }
  return `/${names.join('/')}`
}

/** Whether an absolute path means "/", in whatever spelling. */
export function isRootPath(path: string): boolean {
  return cleanFilePath(path) === '/'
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

/** The form in which typed paths are compared. Only paths on a drive ignore upper and lower case. */
export function comparablePath(path: string): string {
  const trimmed = trimTrailingSeparators(path).normalize()
  return /^[a-z]:/i.test(trimmed) ? trimmed.toLowerCase() : trimmed
}

function isRoot(path: string): boolean {
  return /^(?:\/|[a-z]:[/\\])$/i.test(path)
}
