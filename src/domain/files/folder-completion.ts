import {
  comparablePath,
  isAbsolutePathText,
  joinPath,
  pathSeparatorOf,
  trimTrailingSeparators,
} from './paths'

export interface FolderProposal {
  name: string
  path: string
}

/** Whether the text in the location field can still become that entry of the listed folder. */
export function entryMatchesInput(folder: string, entryPath: string, text: string): boolean {
  const typed = comparablePath(text.trim())
  if (typed === '' || typed === comparablePath(folder)) return true
  const entry = isAbsolutePathText(typed) ? entryPath : splitPath(entryPath, pathSeparatorOf(folder)).name
  return comparablePath(entry).startsWith(typed)
}

/** The folder to go up to while the user erases the listed folder's path, null to stay. */
export function folderToListForInput(folder: string, text: string): string | null {
  const separator = pathSeparatorOf(folder)
  const typed = trimTrailingSeparators(text.trim())
  const [start, listed] = [comparablePath(typed), comparablePath(folder)]
  if (start === '' || start === listed || !listed.startsWith(start)) return null
  const isAncestor = start.endsWith(separator) || listed.startsWith(start + separator)
  return isAncestor ? typed : splitPath(typed, separator).parent
}

/** The folder that the text would make in the listed one, null when it is not a new name for that folder. */
export function newFolderProposal(
  folder: string,
  text: string,
  existingPaths: readonly string[],
): FolderProposal | null {
  const typed = text.trim()
  const path = trimTrailingSeparators(isAbsolutePathText(typed) ? typed : joinPath(folder, typed))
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
