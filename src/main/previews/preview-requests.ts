/*
 * Answers the requests of a window for the address of a film or of a web page. Media is opened on
 * the active machine, copied here when that machine is remote, and then published under an address
 * of the window. For a web page, a reader is published that fetches each asset when the page asks
 * for it and refuses what doesn't belong to the page. Both kinds of address end when the window
 * loads another document or closes.
 */
import { stat } from 'node:fs/promises'
import { asOne } from '../../domain/as-one'
import type { previewChannels } from '../../domain/channels/preview-channels'
import { isStreamedContentType } from '../../domain/files/content-type'
import { MOST_UNASKED_BYTES } from '../../domain/files/file-transfers'
import { containsFilePath, parentFolderPath } from '../../domain/files/paths'
import { isHtmlDocumentPath, isPartOfPages } from '../../domain/previews/html-preview'
import { serviceLocations } from '../../domain/service/service-locations'
import type { AppWindow } from '../../shell/app-window'
import { downloadsFolder } from '../../shell/computer'
import { captureConnection } from '../files/captured-connection'
import type { RunningBatches } from '../files/running-batches'
import { materializeRemoteFile } from '../files/transfers/materialize-remote-file'
import type { OpenedFileCache } from '../files/transfers/opened-file-cache'
import { tellRescue } from '../files/transfers/tell-rescue'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireAbsolutePath, requireId, requireString } from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'
import { publishHtmlPreview, type ReadAsset, releaseHtmlPreviewsOfWindow } from './html-preview-server'
import { publishMediaFile, releaseMediaFile, releaseMediaFilesOfWindow } from './media-files'

export function previewRequests(
  connections: SharedConnections,
  cache: OpenedFileCache,
  batches: RunningBatches,
): RequestHandlers<typeof previewChannels> {
  // Keeps a window from getting the same listeners again at each request. Being weak, it doesn't
  // hold closed windows in memory.
  const followed = new WeakSet<AppWindow>()
  /** What a page was granted ends with its document. */
  const follow = (window: AppWindow) => {
    if (followed.has(window)) return
    followed.add(window)
    for (const ends of [window.loaded, window.closed]) {
      ends(() => {
        releaseMediaFilesOfWindow(window.windowId)
        releaseHtmlPreviewsOfWindow(window.windowId)
      })
    }
  }

  return {
    mediaSource: (from, path, transferId, isAskedFor) => {
      const { windowId, window } = from
      const wanted = requireAbsolutePath(path)
      const id = requireId(transferId, 'transferId')
      // Taken before the first wait, so the whole request stays with one machine even if the
      // window turns to another.
      const connection = captureConnection(connections, from)
      follow(window)
      // Just a real true lifts the limit, any other value from the page leaves it in place.
      const mostBytes = isAskedFor === true ? undefined : MOST_UNASKED_BYTES
      const open = async (signal: AbortSignal) => {
        const { contentType, resolvedPath } = await connection.client.openFile(wanted)
        if (!isStreamedContentType(contentType)) {
          throw new Error('This file cannot be streamed for preview.')
        }
        const download = { windowId, connection, path: wanted, id, signal, mostBytes }
        const localPath = connection.remote
          ? await materializeRemoteFile(download, cache, tellRescue(windowId))
          : resolvedPath
        // A copy can take long. If the window has changed machines meanwhile, no address is
        // published.
        if (connections.activeConnection(windowId)?.key !== connection.key) {
          throw new Error('The active machine changed while opening the media file.')
        }
        // Also covers a local file or a cached copy that was removed since it was opened.
        const found = await stat(localPath).catch(() => undefined)
        if (!found?.isFile()) throw new Error('The media file is no longer available.')
        return publishMediaFile(localPath, contentType, windowId)
      }
      return batches.run(id, windowId, signal => {
        const cancel = () => batches.cancel(id, windowId)
        // Without this, a copy that finishes after a reload would publish its address when the
        // release for the old document had already run, and the grant would stay behind.
        const stop = asOne(window.closed(cancel), window.loaded(cancel))
        // Takes the two listeners off again, after a failure as well.
        return open(signal).finally(stop)
      })
    },
    releaseMediaSource: ({ windowId }, address) =>
      releaseMediaFile(requireString(address, 'Address'), windowId),
    htmlPreviewURL: (from, path, earlierURL = '') => {
      const { windowId, window } = from
      const shown = requireAbsolutePath(path)
      if (!isHtmlDocumentPath(shown)) throw new Error('Only HTML files can be viewed in the browser.')
      // Just the key goes on to the reader, which looks up the client at each asset. A connection
      // renewed under the same key therefore serves pages that are already shown.
      const { key } = connections.require(from)
      follow(window)
      const read = assetReader(connections, key, shown)
      return publishHtmlPreview(key, shown, windowId, read, requireString(earlierURL, 'Address'))
    },
  }
}

/** Reads what a previewed page asks for from its machine, whatever the window shows by then. */
function assetReader(connections: SharedConnections, key: string, htmlPath: string): ReadAsset {
  return async (path, begin, write) => {
    const client = connections.get(key)?.client
    if (!client) throw new Error('The machine connection for this preview is closed.')
    const folder = parentFolderPath(htmlPath)
    const placeOf = async (place: string) => (await client.statPath(place)).resolvedPath
    // Places are compared after links are resolved. A page or asset that can't be resolved fails
    // the request, while a missing downloads or data folder merely drops its check.
    const [root, asset, downloads, notes] = await Promise.all([
      placeOf(folder),
      placeOf(path),
      // Many people keep it on another disk, to which a link leads.
      placeOf(downloadsFolder()).catch(() => undefined),
      // Those of the service lie in the home folder.
      placeOf(serviceLocations(folder, false).dataFolder).catch(() => undefined),
    ])
    // A script of the page could send away what a link leads to, and the keys that hidden files hold.
    // The page itself was chosen by the user.
    const isInside = containsFilePath(root, asset)
    // Only the part below the page's folder counts: with the root /a/.b/site, /a/.b/site/x.js is
    // not hidden but /a/.b/site/.git/config is.
    const isHidden = /(?:^|\/)\./.test(asset.slice(root.length))
    // So it could what else was downloaded, and all that lies below the home folder: the notes tell where.
    const isAmongOthers = root === downloads || (notes !== undefined && parentFolderPath(asset) !== root)
    const isOther = isAmongOthers && !isPartOfPages(asset)
    // The page is recognised by its unresolved path, so it passes even when it is hidden or a
    // link.
    if (path !== htmlPath && (!isInside || isHidden || isOther))
      throw new Error(`${path} is not for the preview.`)
    // Reads the resolved place that was checked, not the path asked for. The size is told once
    // nothing but the start is reported.
    await client.downloadFile(asset, write, (done, size) => done === 0 && begin(size))
  }
}
