import { randomUUID } from 'node:crypto'
import { realpath, stat } from 'node:fs/promises'
import { dirname, isAbsolute, join } from 'node:path'
import { relocatedFilePath } from '../../domain/files/paths'
import type {
  ExternalBrowserRequest,
  ExternalWorkspaceRequest,
} from '../../domain/open-requests/external-open-request'
import { parseWebAddress } from '../../domain/web-address'
import { askDisk } from '../../infrastructure/ask-disk'
import { exists } from '../files/local-paths'

const LONGEST_ADDRESS = 8192

export function externalWebRequest(text: string): ExternalBrowserRequest {
  const address = parseWebAddress(text)
  const isOfWeb = address?.protocol === 'http:' || address?.protocol === 'https:'
  if (!isOfWeb || text.length > LONGEST_ADDRESS) {
    throw new Error('Only HTTP and HTTPS links can open in Quillfen Browser.')
  }
  return { id: randomUUID(), kind: 'browser', url: address.href }
}

/** A folder is a workspace itself. A file opens in that of its repository, else in its folder. */
export async function externalFileRequest(path: string): Promise<ExternalWorkspaceRequest> {
  if (!isAbsolute(path)) throw new Error('Select a local file or folder.')
  const realPath = await askDisk(path, () => realpath(path))
  const found = await stat(realPath)
  const request = { id: randomUUID(), kind: 'workspace' } as const
  if (found.isDirectory()) return { ...request, rootPath: path, filePath: null }
  if (!found.isFile()) throw new Error('Only regular files and folders can open as a workspace.')
  const folder = dirname(realPath)
  const realRoot = (await repositoryAround(folder)) ?? folder
  const rootPath = await asNamedBy(dirname(path), realRoot)
  return { ...request, rootPath, filePath: relocatedFilePath(realPath, realRoot, rootPath) }
}

/** With the links that the user knows the folder by, unless they lead past it, into the middle of a repository. */
async function asNamedBy(path: string, folder: string): Promise<string> {
  if ((await realpath(path)) === folder) return path
  const parent = dirname(path)
  return parent === path ? folder : asNamedBy(parent, folder)
}

async function repositoryAround(folder: string): Promise<string | undefined> {
  if (await isRepository(folder)) return folder
  const parent = dirname(folder)
  return parent === folder ? undefined : repositoryAround(parent)
}

async function isRepository(folder: string): Promise<boolean> {
  const git = join(folder, '.git')
  if (!(await exists(git))) return false
  // A linked worktree has a file of that name. Sandboxes of agents leave an empty folder, also in /tmp.
  return (await stat(git)).isFile() || exists(join(git, 'HEAD'))
}
