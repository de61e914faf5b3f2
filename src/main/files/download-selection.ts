/*
 * Asks for a folder before it starts a batch, so a dismissed dialog leaves no batch and no
 * progress behind. The batch and its progress messages share one random id. The connection for the
 * copying is opened inside the batch and closed once the copying settles, whether it succeeds or
 * not.
 */
import { randomUUID } from 'node:crypto'
import { explorerPushes } from '../../domain/channels/explorer-channels'
import { errorMessage } from '../../domain/error-message'
import type { DownloadEntriesResult, FileTransferProgress } from '../../domain/files/file-transfers'
import { t } from '../../locales/i18n'
import { type Caller, push } from '../../shell/channel'
import { downloadsFolder } from '../../shell/computer'
import { choose } from '../../shell/front'
import type { CapturedConnection } from './captured-connection'
import { downloadFileEntries } from './download-entries'
import type { RunningBatches } from './running-batches'

/** Copies entries into a folder of this computer that the user chooses, and tells the page how that goes. */
export async function downloadSelection(
  { page, window }: Caller,
  connection: CapturedConnection,
  paths: readonly string[],
  batches: RunningBatches,
): Promise<DownloadEntriesResult> {
  const [folder] = await choose({
    over: window,
    title: t('files.downloadDialog.title'),
    button: t('files.downloadDialog.button'),
    from: downloadsFolder(),
    take: 'folder',
  })
  if (folder === undefined) return { canceled: true, results: [] }
  // The dialog may stay open for long, and the paths belong to the machine shown before it. A new
  // connection to the same machine is refused too, as the client differs.
  if (!connection.isCurrent()) throw new Error('The active machine changed. Select the files again.')

  const whole: FileTransferProgress = {
    id: randomUUID(),
    direction: 'download',
    cancellable: true,
    state: 'running',
    fileName: `${paths.length} selected entries`,
    transferredBytes: 0,
    totalBytes: 0,
  }
  // Fields left out fall back to the starting values, so the empty report below announces the
  // batch as running.
  const report = (progress: Partial<FileTransferProgress>) =>
    push(page, explorerPushes.onFileTransferProgress.name, { ...whole, ...progress })
  const download = async (signal: AbortSignal) => {
    const transfer = await connection.openTransfer()
    return downloadFileEntries(paths, {
      client: transfer.client,
      sourceIsLocal: !connection.remote,
      folder,
      signal,
      onProgress: (fileName, transferredBytes, totalBytes) =>
        report({ fileName, transferredBytes, totalBytes }),
    }).finally(() => transfer.close())
  }

  return batches.run(whole.id, page, async signal => {
    report({})
    // A failure of the whole download is shown on the page, then thrown on so that the batch
    // rejects as well.
    const result = await download(signal).catch(failure => {
      report({ state: 'failed', message: errorMessage(failure) })
      throw failure
    })
    // One failed entry does not reject the download. If 1 of 3 paths fails, the state is `failed`
    // and the message has one line, with that path and its error.
    const failures = result.results.flatMap(({ path, error }) =>
      error === undefined ? [] : `${path}: ${error}`,
    )
    const ended = failures.length > 0 ? 'failed' : 'completed'
    report({ state: result.canceled ? 'canceled' : ended, message: failures.join('\n') })
    return result
  })
}
