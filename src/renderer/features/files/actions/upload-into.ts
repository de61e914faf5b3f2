import { isCanceledTransferError } from '../../../../domain/service/service-failures'
import { t } from '../../../../locales/i18n'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { refreshExplorer } from '../explorer/listings'

/** Copies files of this computer into a remote folder. Without paths, the core asks the user for them. */
export async function uploadInto(folder: string, localPaths?: readonly string[]): Promise<void> {
  const isStillShown = stillShown('machine')
  try {
    await (localPaths ? quilfen.uploadLocalFiles(folder, localPaths) : quilfen.uploadFilesFromLocal(folder))
  } catch (failure) {
    if (!isCanceledTransferError(failure)) showErrorToast(t('files.explorer.failure.upload'), failure)
  }
  if (isStillShown()) await refreshExplorer()
}
