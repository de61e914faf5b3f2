import { toError } from '../../domain/error-message'
import { contentTypeOf, isTextType } from '../../domain/files/content-type'
import { type FileContent, LARGEST_SHOWN_BYTES } from '../../domain/files/file-records'
import { FILE_CHUNK_BYTES, type PieceSize } from './piece-size'
import type { ServiceConnection } from './service-connection'

type OnProgress = (transferredBytes: number, totalBytes: number) => void

/** Contents larger than one frame travel in pieces, one request after the other. */
export function fileTransfers(service: ServiceConnection) {
  const { pieces, textPieces } = service

  const readFile = async (
    path: string,
    knownRevision: string,
    maxBytes: number,
    lately: PieceSize,
  ): Promise<FileContent> => {
    let begunAt = performance.now()
    const file = await service.read({ openFile: { path, maxBytes } }, 'fileContent')
    const { revision } = file
    lately.learn(file.content.length, begunAt)
    const size = byteCount(file.size)
    if (size === undefined) throw new Error('Service returned an invalid file size.')
    if (['', knownRevision].includes(revision) || file.content.length >= size) return file
    requireShownSize(size)

    // Each piece would keep the whole message that it came in.
    const whole = Buffer.alloc(size)
    whole.set(file.content)
    let offset = file.content.length
    while (offset < size) {
      begunAt = performance.now()
      const chunk = await service.read(
        { readFileChunk: { path, revision, offset, maxBytes: lately.bytes } },
        'fileChunk',
      )
      const { content, eof } = chunk
      if (Number(chunk.offset) !== offset || content.length === 0 || offset + content.length > size) {
        throw new Error('Service returned an invalid file chunk.')
      }
      lately.learn(content.length, begunAt)
      whole.set(content, offset)
      offset += content.length
      if (eof && offset !== size) throw new Error('Service ended the file stream early.')
    }
    return { ...file, content: whole }
  }

  const transfers = {
    /**
     * The whole content, all of one revision unless somebody is writing it. A file without a revision, as one that is
     * too large to be shown, comes as the service sent it, and so does one of the known revision.
     */
    async openFile(path: string, knownRevision = ''): Promise<FileContent> {
      const lately = isTextType(contentTypeOf(path, new Uint8Array())) ? textPieces : pieces
      const firstBytes = knownRevision === '' ? lately.bytes : 1
      try {
        return await readFile(path, knownRevision, firstBytes, lately)
      } catch (error) {
        if (toError(error).name !== 'STALE_REVISION') throw error
      }
      // What is opened once can be read to its end, whatever is added to it or takes its name.
      const file = await service.read({ openFile: { path, maxBytes: 1 } }, 'fileContent')
      if (file.revision === '') return file
      const parts: Uint8Array[] = []
      const keep = async (part: Uint8Array) => void parts.push(Buffer.from(part))
      await transfers.downloadFile(path, keep, (_, size) => requireShownSize(size), lately)
      const content = Buffer.concat(parts)
      return { ...file, size: String(content.length), content }
    },

    /** Each chunk is written before the next is asked for. An error of `writeChunk` ends the download. */
    async downloadFile(
      path: string,
      writeChunk: (content: Uint8Array) => Promise<void>,
      onProgress?: OnProgress,
      lately = pieces,
    ): Promise<void> {
      const download = await service.read({ beginFileDownload: { path } }, 'fileDownload')
      const { token } = download
      const size = byteCount(download.size)
      if (token === '' || size === undefined) throw new Error('Service returned invalid download metadata.')
      onProgress?.(0, size)

      let offset = 0
      do {
        const begunAt = performance.now()
        const chunk = await service.read(
          { readFileDownloadChunk: { token, offset, maxBytes: lately.bytes } },
          'fileDownloadChunk',
        )
        const { content, eof } = chunk
        if (Number(chunk.offset) !== offset || content.length > FILE_CHUNK_BYTES) {
          throw new Error('Service returned an invalid download chunk.')
        }
        if (!eof && content.length === 0) throw new Error('Service returned an empty download chunk.')
        lately.learn(content.length, begunAt)
        offset += content.length
        await writeChunk(content)
        onProgress?.(offset, size)
        if (eof && offset !== size) throw new Error('Service ended the download early.')
        if (eof) return
      } while (offset < size)
      throw new Error('Service did not finish the download.')
    },

    /** The file appears on the service's machine as a whole or not at all. `permissions` are nine mode bits. */
    async uploadFile(
      path: string,
      size: number,
      permissions: number,
      readChunk: (offset: number, length: number) => Promise<Uint8Array>,
      onProgress?: OnProgress,
      signal?: AbortSignal,
    ): Promise<void> {
      if (!service.capabilities.has('file-upload-v1')) {
        throw new Error(
          'The connected remote service does not support file uploads. Reconnect to install the current service, then retry.',
        )
      }
      if (!Number.isSafeInteger(size) || size < 0) throw new Error('Upload size is invalid.')
      refuseWhenCanceled(signal)
      const upload = await service.read({ beginFileUpload: { path, size, permissions } }, 'fileUpload')
      const { token } = upload
      if (token === '' || Number(upload.size) !== size) {
        throw new Error('Service returned invalid upload metadata.')
      }

      try {
        onProgress?.(0, size)
        let offset = 0
        do {
          refuseWhenCanceled(signal)
          const length = Math.min(FILE_CHUNK_BYTES, size - offset)
          const content = size === 0 ? new Uint8Array() : await readChunk(offset, length)
          refuseWhenCanceled(signal)
          if (content.length > length || (content.length === 0 && size > 0)) {
            throw new Error('Local upload source returned an invalid chunk.')
          }
          const eof = offset + content.length === size
          await service.perform({ writeFileUploadChunk: { token, offset, content, eof } })
          offset += content.length
          onProgress?.(offset, size)
        } while (offset < size)
      } catch (error) {
        await cancelUpload(service, token, signal)
        throw error
      }
    },
  }
  return transfers
}

function requireShownSize(size: number): void {
  if (size > LARGEST_SHOWN_BYTES) throw new Error('This file is larger than 16 MiB and cannot be shown.')
}

async function cancelUpload(service: ServiceConnection, token: string, signal?: AbortSignal): Promise<void> {
  try {
    await service.perform({ cancelFileUpload: { token } })
  } catch (cause) {
    // The upload's own failure says more, unless the user relies on the file not being there.
    if (!signal?.aborted) return
    throw new Error('Upload cancellation could not be confirmed. Reconnect to the server before retrying.', {
      cause,
    })
  }
}

function refuseWhenCanceled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error('Upload canceled by the user.')
}

/** Undefined for a count that JavaScript's numbers cannot hold exactly. */
function byteCount(text: string): number | undefined {
  const count = Number(text)
  return Number.isSafeInteger(count) && count >= 0 ? count : undefined
}
