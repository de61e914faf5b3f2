import { comparablePath, pathSeparatorOf, trimTrailingSeparators } from './paths'

export interface FolderProposal {
  name: string
  path: string
}

/** Whether the path in the location field can still become that entry of the listed folder. */
export function entryMatchesInput(folder: string, entryPath: string, typedPath: string): boolean {
  const typed = comparablePath(typedPath)
  return typed === comparablePath(folder) || comparablePath(entryPath).startsWith(typed)
}

/** The folder that a typed path has reached, null for the listed one. Erasing reaches each folder around that. */
export function folderToListForInput(folder: string, typedPath: string): string | null {
  const separator = pathSeparatorOf(folder)
  const typed = trimTrailingSeparators(typedPath)
  const [start, listed] = [comparablePath(typed), comparablePath(folder)]
  if (start === '') return null
  const isNamed =
    typed !== typedPath || start.endsWith(separator) || `${listed}${separator}`.startsWith(start + separator)
  const reached = isNamed ? typed : splitPath(typed, separator).parent
  return reached === null || comparablePath(reached) === listed ? null : reached
}

/** The folder that a typed path would make in the listed one, null when it is not a new name for that folder. */
export function newFolderProposal(
  folder: string,
  typedPath: string,
  existingPaths: readonly string[],
): FolderProposal | null {
  const path = trimTrailingSeparators(typedPath)
  const { parent, name } = splitPath(path, pathSeparatorOf(folder))
  const isInFolder = parent !== null && comparablePath(parent) === comparablePath(folder)
  const isTaken = existingPaths.some(existing => comparablePath(existing) === comparablePath(path))
  return isInFolder && isValidFolderName(name) && !isTaken ? { name, path } : null
}

function isValidFolderName(text: string): boolean {
  return text !== '' && text !== '.' && text !== '..' && !/[\0/\\]/.test(text)
}

function splitPath(path: string, separator: string): { parent: string | null; name: string } {
  const end = path.lastIndexOf(separator)
  const parent = path.slice(0, end)
  const isRoot = parent === '' || /^[a-z]:$/i.test(parent)
  return { parent: end < 0 ? null : isRoot ? parent + separator : parent, name: path.slice(end + 1) }
}
