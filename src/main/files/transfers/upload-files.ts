/*
 * Uploads chosen local files one after another into a remote folder. `uploadLocalFiles` opens each
 * source, and `transferRemoteUpload` sends it in pieces while reporting to its card. The first
 * failure ends the loop, so files after it are not sent, while those already uploaded stay.
 */
import { type FileHandle, open, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import type { UploadResult } from '../../../domain/files/file-transfers'
import { childFilePath } from '../../../domain/files/paths'
import {
  isCanceledTransferError,
  isDestinationExistsTransferError,
} from '../../../domain/service/service-failures'
import { askDisk } from '../../../infrastructure/ask-disk'
import { FILE_CHUNK_BYTES } from '../../../infrastructure/service-client/piece-size'
import { t } from '../../../locales/i18n'
import type { AppWindow } from '../../../shell/app-window'
import { choose } from '../../../shell/front'
import type { FileTransferHandle } from '../../machines/shared-connections'
import type { CapturedConnection } from '../captured-connection'
import type { RunningBatches } from '../running-batches'
import { reportFileTransfer } from './report-file-transfer'

interface Source {
  file: FileHandle
  size: number
  permissions: number
}

/**
 * The files share one connection. Each has its own card, the first one while that is being made, and can be canceled by
 * that card's id.
 */
export async function uploadLocalFiles(
  windowId: number,
  connection: CapturedConnection,
  folder: string,
  localPaths: readonly string[],
  uploads: RunningBatches,
): Promise<UploadResult> {
  let transfer: Promise<FileTransferHandle> | undefined
  // The first call opens the connection and later ones get the same promise. It is called inside
  // the first file's batch, after that card has been reported.
  const connect = () => (transfer ??= connection.openTransfer())
  const uploadedPaths: string[] = []
  try {
    for (const localPath of localPaths) {
      const destination = childFilePath(folder, basename(localPath))
      const source = await openSource(localPath)
      await transferRemoteUpload(windowId, connect, source, destination, uploads).finally(() =>
        source.file.close(),
      )
      uploadedPaths.push(destination)
    }
    return { canceled: false, uploadedPaths }
  } finally {
    // Closing is not waited for, so it does not delay the answer. If connecting failed, the upload
    // has already thrown that failure, and it is swallowed here.
    void transfer?.then(
      opened => opened.close(),
      () => {},
    )
  }
}

export function chooseUploads(over: AppWindow): Promise<string[]> {
  return choose({
    over,
    title: t('main.dialogs.uploadToRemote.title'),
    button: t('main.dialogs.uploadToRemote.button'),
    take: 'files',
    several: true,
  })
}

async function openSource(path: string): Promise<Source> {
  // Opening a pipe would wait for its writer.
  const found = await askDisk(path, () => stat(path))
  if (!found.isFile()) throw new Error(`Upload source is not a regular file: ${path}`)
  // Above 2^53 - 1 a number no longer holds every byte count exactly, so offsets and progress
  // could be off.
  if (!Number.isSafeInteger(found.size)) throw new Error(`Upload source is too large: ${path}`)
  // Keeps the read, write and execute bits: a mode of 0o100750 gives 0o750.
  return { file: await open(path), size: found.size, permissions: found.mode & 0o777 }
}

async function transferRemoteUpload(
  windowId: number,
  connect: () => Promise<FileTransferHandle>,
  { file, size, permissions }: Source,
  path: string,
  uploads: RunningBatches,
): Promise<void> {
  const { id, report } = reportFileTransfer(windowId, {
    direction: 'upload',
    fileName: basename(path),
    totalBytes: size,
  })
  // A chunk has been sent before the next is read.
  const buffer = Buffer.allocUnsafe(Math.min(size, FILE_CHUNK_BYTES))
  // Gives a view of the one shared buffer, which the next read overwrites. Near the end of the
  // file it is shorter than `length`, and empty past the end.
  const read = async (offset: number, length: number) =>
    buffer.subarray(0, (await file.read(buffer, 0, length, offset)).bytesRead)

  await uploads.run(id, windowId, async signal => {
    report()
    try {
      const { client } = await connect()
      const onProgress = (transferredBytes: number) => report({ transferredBytes })
      await client.uploadFile(path, size, permissions, read, onProgress, signal)
      report({ state: 'completed' })
    } catch (cause) {
      const failure = normalizeRemoteUploadError(cause)
      // Both must hold. An upload that breaks for another reason just as the user cancels is still
      // reported as failed.
      if (signal.aborted && isCanceledTransferError(failure)) {
        report({ state: 'canceled', message: t('main.transfers.uploadCanceled') })
      } else if (isDestinationExistsTransferError(failure)) {
        const message = t('main.transfers.destinationExists', { path })
        report({ state: 'failed', failureKind: 'destination-exists', message })
      } else report({ state: 'failed', message: errorMessage(failure) })
      // The card has been told, but the caller must hear of it too: this is what stops the
      // remaining files.
      throw failure
    }
  })
}

/**
 * Looked for anywhere in the message and in any case, so "read ECONNRESET" does not match but
 * "Connection reset by peer" does.
 */
const BROKEN_CONNECTION =
  /broken pipe|\bEPIPE\b|connection (?:closed|ended|reset)|closed by remote host|service is disconnected|OpenSSH exited/i

/**
 * Gives other failures back unchanged, so their kind can still be recognized. A lost connection
 * becomes a readable error that keeps the first one as its cause.
 */
function normalizeRemoteUploadError(cause: unknown): unknown {
  // The message about an existing file names it, and the file can be called anything.
  if (isDestinationExistsTransferError(cause) || !BROKEN_CONNECTION.test(errorMessage(cause))) return cause
  return new Error(
    'The remote connection closed during upload. The incomplete remote file was not published; reconnect to the server and retry.',
    { cause },
  )
}
