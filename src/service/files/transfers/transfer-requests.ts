/*
 * Turns requests for uploads and downloads into steps of transfers that live on between requests
 * under a token. A begin opens the file and registers it for the connection; later requests must
 * come from that same connection with the token.
 */
import type { RequestHandlers } from '../../requests/requests'
import { atPath } from '../clean-path'
import type { Drafts } from '../drafts'
import { Download } from './download'
import type { Transfers } from './transfers'
import { Upload } from './upload'

export function transferRequests(transfers: Transfers, drafts: Drafts) {
  return {
    async beginFileDownload({ path }, { connection }) {
      const download = await atPath(path, Download.begin)
      return {
        fileDownload: { token: await transfers.add(download, connection), size: String(download.size) },
      }
    },

    async readFileDownloadChunk({ token, offset, maxBytes }, { connection }) {
      const read = (download: Download) => download.read(offset, maxBytes)
      // Passing the class keeps an upload's token from being read as a download. The piece with
      // `eof` closes the file, so a finished download needs no further request.
      return { fileDownloadChunk: await transfers.step(token, connection, Download, read) }
    },

    async beginFileUpload({ path, size, permissions }, { connection }) {
      const upload = await atPath(path, file => Upload.begin(file, Number(size), permissions, drafts))
      return { fileUpload: { token: await transfers.add(upload, connection), size } }
    },

    async writeFileUploadChunk({ token, offset, content, eof }, { connection }) {
      await transfers.step(token, connection, Upload, upload => upload.write(Number(offset), content, eof))
    },

    // A token that is unknown or another connection's is passed over without an error.
    cancelFileUpload: ({ token }, { connection }) => transfers.end(token, connection),
  } satisfies Partial<RequestHandlers>
}
