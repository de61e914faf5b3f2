/*
 * Downloads a selection of entries into a local folder as one cancellable batch with a single
 * transfer report. The folder comes from a dialog or straight from the caller, and both ways meet
 * in the same function. While entries arrive, the report carries the path and bytes of the current
 * one; at the end it returns to the label of the whole and lists what is missing.
 */
import { errorMessage } from '../../../domain/error-message'
import type { DownloadEntriesResult, DownloadedEntry } from '../../../domain/files/file-transfers'
import { baseName } from '../../../domain/files/paths'
import { t } from '../../../locales/i18n'
import type { Caller } from '../../../shell/channel'
import { downloadsFolder } from '../../../shell/computer'
import { choose } from '../../../shell/front'
import type { CapturedConnection } from '../captured-connection'
import type { RunningBatches } from '../running-batches'
import { downloadFileEntries } from './download-entries'
import { reportFileTransfer } from './report-file-transfer'

/** Copies entries into a folder of this computer that the user chooses. */
export async function downloadSelection(
  { windowId, window }: Caller,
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
  // The dialog can stay open for long, and the paths mean something only on the machine they were
  // selected on.
  if (!connection.isCurrent()) throw new Error('The active machine changed. Select the files again.')
  return downloadInto(folder, windowId, connection, paths, batches)
}

/** Tells the page how it goes. */
export function downloadInto(
  folder: string,
  windowId: number,
  connection: CapturedConnection,
  paths: readonly string[],
  batches: RunningBatches,
): Promise<DownloadEntriesResult> {
  const fileName = paths.length === 1 ? baseName(paths[0]!) : `${paths.length} selected entries`
  const whole = { fileName, transferredBytes: 0, totalBytes: 0 }
  const { id, report } = reportFileTransfer(windowId, { direction: 'download', cancellable: true, ...whole })
  const download = (signal: AbortSignal) =>
    connection.withTransferClient(client =>
      downloadFileEntries(paths, {
        client,
        sourceIsLocal: !connection.remote,
        folder,
        signal,
        onProgress: (path, transferredBytes, totalBytes) =>
          report({ fileName: path, transferredBytes, totalBytes }),
      }),
    )

  return batches.run(id, windowId, async signal => {
    // By now the batch is registered under this id, so a cancel that follows this report finds it.
    report()
    // A failing entry doesn't land here, as it becomes a result with an error. This is for what
    // ends the whole batch, such as getting no client.
    const result = await download(signal).catch(failure => {
      report({ ...whole, state: 'failed', message: errorMessage(failure) })
      throw failure
    })
    // One error among many entries makes the whole failed, though the others are in place; entries
    // left out do not. Cancellation outranks both, because the entries it stops carry errors too.
    const ended = result.results.some(({ error }) => error !== undefined) ? 'failed' : 'completed'
    const message = result.results.flatMap(whatIsMissing).join('\n')
    report({ ...whole, state: result.canceled ? 'canceled' : ended, message })
    return result
  })
}

function whatIsMissing(entry: DownloadedEntry): string[] {
  if (entry.error !== undefined) return [`${entry.path}: ${entry.error}`]
  // One line per selected entry: with three paths left out, it gives the count 3 and names the
  // first.
  const [path] = entry.leftOut
  return path === undefined ? [] : [t('files.transfer.leftOut', { count: entry.leftOut.length, path })]
}
