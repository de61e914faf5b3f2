import type { ServiceClient } from '../../../infrastructure/service-client/service-client'
import type { OnRescued, OpenedFileCacheMetadata } from './cache-entry'
import { type RemoteDownload, transferRemoteDownload } from './download-file'
import type { OpenedFileCache } from './opened-file-cache'

/** Gives the path of a current copy on this computer. Only a file that has changed is downloaded again. */
export async function materializeRemoteFile(
  download: RemoteDownload,
  cache: OpenedFileCache,
  onRescued: OnRescued,
): Promise<string> {
  const { connection, path, mostBytes } = download
  const copy = await cache.use(connection.key, path, async entry => {
    // Read first: a file that changes during its download is then downloaded again the next time.
    const version = await remoteFileCacheMetadata(connection.client, path)
    if (await entry.holds(version)) return entry.copyOf(path)
    await cache.prune(Date.now(), onRescued)
    await transferRemoteDownload(download, fill => entry.store(version, fill, onRescued))
    return entry.copyOf(path)
  })
  if (mostBytes === undefined) cache.noteAskedFor(connection.key, path)
  else await cache.noteUnasked(connection.key, path, onRescued)
  connection.refuseWhenLeft()
  return copy
}

async function remoteFileCacheMetadata(
  client: ServiceClient,
  path: string,
): Promise<OpenedFileCacheMetadata> {
  const entry = await client.statPath(path)
  if (entry.isDirectory || entry.resolvedPath === '') throw new Error('Remote file does not exist.')
  // A link's own size and time stay the same while its file grows.
  const { size, modifiedAtUnixMs } = entry.isSymlink ? await client.statPath(entry.resolvedPath) : entry
  return { logicalPath: path, size, modifiedAtUnixMs }
}
