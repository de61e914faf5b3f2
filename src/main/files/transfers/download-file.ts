import { randomUUID } from 'node:crypto'
import { basename, join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import { DOWNLOAD_CANCELED } from '../../../domain/files/file-transfers'
import { t } from '../../../locales/i18n'
import type { Caller } from '../../../shell/channel'
import { downloadsFolder } from '../../../shell/computer'
import { reveal } from '../../../shell/desktop'
import { chooseTarget } from '../../../shell/front'
import type { CapturedConnection } from '../captured-connection'
import type { RunningBatches } from '../running-batches'
import { reportFileTransfer } from './report-file-transfer'
import { type WriteChunk, writeWholeFile } from './write-whole-file'

export interface RemoteDownload {
  windowId: number
  connection: CapturedConnection
  path: string
  /** Of the batch that the page cancels to end it. */
  id: string
  signal: AbortSignal
  /** A larger file is refused. Only what no user has asked for has a limit. */
  mostBytes?: number
}

/** Saves a remote file where the user chooses, and shows it there. */
export async function saveRemoteFile(
  { windowId, window }: Caller,
  connection: CapturedConnection,
  path: string,
  batches: RunningBatches,
) {
  const localPath = await chooseTarget({
    over: window,
    title: t('main.dialogs.downloadToLocal.title'),
    button: t('common.actions.download'),
    proposal: join(downloadsFolder(), basename(path)),
  })
  if (localPath === null) return { canceled: true, localPath: '' }
  const id = randomUUID()
  const isSaved = await batches.run(id, windowId, async signal => {
    try {
      await transferRemoteDownload({ windowId, connection, path, id, signal }, download =>
        writeWholeFile(localPath, download),
      )
      return true
    } catch (failure) {
      if (signal.aborted) return false
      throw failure
    }
  })
  if (!isSaved) return { canceled: true, localPath: '' }
  // The file is saved, whether or not this computer has a file manager.
  reveal(localPath).catch(failure => console.error(errorMessage(failure)))
  return { canceled: false, localPath }
}

/** Lets `store` run the download into a file. The card tells of success only once that file is in its place. */
export async function transferRemoteDownload(
  { windowId, connection, path, id, signal, mostBytes = Number.POSITIVE_INFINITY }: RemoteDownload,
  store: (download: (write: WriteChunk) => Promise<void>) => Promise<void>,
): Promise<void> {
  const beginning = { id, direction: 'download', fileName: basename(path), cancellable: true } as const
  const { report } = reportFileTransfer(windowId, beginning)
  const onProgress = (transferredBytes: number, totalBytes: number) => {
    if (signal.aborted) throw new Error(DOWNLOAD_CANCELED)
    if (totalBytes > mostBytes) throw new Error('The file is larger than its machine has said.')
    report({ transferredBytes, totalBytes })
  }
  try {
    await store(write =>
      connection.withTransferClient(client => client.downloadFile(path, write, onProgress)),
    )
    report({ state: 'completed' })
  } catch (failure) {
    report({ state: signal.aborted ? 'canceled' : 'failed', message: errorMessage(failure) })
    throw failure
  }
}
