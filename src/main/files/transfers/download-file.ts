import { basename, join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import { t } from '../../../locales/i18n'
import type { Caller } from '../../../shell/channel'
import { downloadsFolder } from '../../../shell/computer'
import { reveal } from '../../../shell/desktop'
import { chooseTarget } from '../../../shell/front'
import type { CapturedConnection } from '../captured-connection'
import { reportFileTransfer } from './report-file-transfer'
import { type WriteChunk, writeWholeFile } from './write-whole-file'

/** Saves a remote file where the user chooses, and shows it there. */
export async function saveRemoteFile({ page, window }: Caller, connection: CapturedConnection, path: string) {
  const localPath = await chooseTarget({
    over: window,
    title: t('main.dialogs.downloadToLocal.title'),
    button: t('common.actions.download'),
    proposal: join(downloadsFolder(), basename(path)),
  })
  if (localPath === null) return { canceled: true, localPath: '' }
  await transferRemoteDownload(page, connection, path, download => writeWholeFile(localPath, download))
  // The file is saved, whether or not this computer has a file manager.
  reveal(localPath).catch(failure => console.error(errorMessage(failure)))
  return { canceled: false, localPath }
}

/** Lets `store` run the download into a file. The card tells of success only once that file is in its place. */
export async function transferRemoteDownload(
  page: number,
  connection: CapturedConnection,
  path: string,
  store: (download: (write: WriteChunk) => Promise<void>) => Promise<void>,
): Promise<void> {
  const { report } = reportFileTransfer(page, { direction: 'download', fileName: basename(path) })
  const onProgress = (transferredBytes: number, totalBytes: number) =>
    report({ transferredBytes, totalBytes })
  try {
    await store(write =>
      connection.withTransferClient(client => client.downloadFile(path, write, onProgress)),
    )
    report({ state: 'completed' })
  } catch (failure) {
    report({ state: 'failed', message: errorMessage(failure) })
    throw failure
  }
}
