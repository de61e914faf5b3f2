/*
 * Downloads entries through the core and sums up in one error toast what has failed, with a retry
 * for just those paths.
 */
import { DOWNLOAD_CANCELED } from '../../../../domain/files/file-transfers'
import { distinctFilePaths } from '../../../../domain/files/paths'
import { t } from '../../../../locales/i18n'
import { isRemoteMachine } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'

/** Copies from this computer itself are called an export. */
export function downloadKind(): 'download' | 'export' {
  return isRemoteMachine(shell.getState()) ? 'download' : 'export'
}

/** Copies entries into a folder of this computer, which the core asks the user for. */
export async function downloadEntries(paths: readonly string[]): Promise<void> {
  const title = t(`files.explorer.failure.${downloadKind()}`)
  // Taken before the download, so that a retry clicked much later does nothing if another machine
  // is shown by then.
  const isStillShown = stillShown('machine')
  try {
    const { results } = await quilfen.downloadFilesToLocal(distinctFilePaths(paths))
    // What the user has canceled is no failure, yet it counts in the total: of 5 results with 1
    // canceled and 2 failed, the toast reports 2 of 5.
    const failures = results.flatMap(({ path, error }) =>
      error === undefined || error === DOWNLOAD_CANCELED ? [] : [{ name: path, error }],
    )
    if (failures.length === 0) return
    const items = failures.map(failure => t('files.operations.itemError', failure))
    const summary = t('files.operations.failedSome', { failed: failures.length, total: results.length })
    showToast({
      tone: 'error',
      title,
      ...(items.length === 1 ? { detail: items[0] } : { detail: summary, items }),
      action: {
        label: t('common.actions.retry'),
        run: () => isStillShown() && void downloadEntries(failures.map(({ name }) => name)),
      },
    })
  } catch (failure) {
    // Here the call as a whole has failed, so there are no results by path and no retry is
    // offered.
    showErrorToast(title, failure)
  }
}
