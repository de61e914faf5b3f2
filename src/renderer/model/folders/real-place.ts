import { baseName, childFilePath, containsFilePath, parentFolderPath } from '../../../domain/files/paths'
import { selectedWorkspace } from '../state/selectors'
import { shell } from '../state/shell-store'

/** Where an entry is that its folder's path may reach through links. The entry itself can be a link, and stays one. */
export async function realPlace(path: string): Promise<string> {
  const folder = parentFolderPath(path)
  return childFilePath(await resolveLinks(folder), baseName(path))
}

/** The real path if links lead out of the shown workspace to it. */
export async function placeOutside(path: string, realPath: string): Promise<string | undefined> {
  if (realPath === path) return undefined
  // The workspace's folder can itself be reached through links. Without a workspace, it is the home folder.
  const root = selectedWorkspace(shell.getState())?.rootPath ?? (await quilfen.listDirectory('')).path
  return containsFilePath(await resolveLinks(root), realPath) ? undefined : realPath
}

/** The path itself where it leads nowhere. */
export async function resolveLinks(path: string): Promise<string> {
  const found = await quilfen.statPath(path).catch(() => undefined)
  return found?.resolvedPath || path
}
