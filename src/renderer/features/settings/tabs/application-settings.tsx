import { useTranslator } from '../../../kit/localization/use-translator'
import { showToast } from '../../../model/toasts/show-toast'
import { ButtonRow } from '../rows/setting-rows'

export function ApplicationSettings() {
  const { t } = useTranslator()
  const clearFileCache = async () => {
    await quilfen.clearOpenedFileCache()
    showToast({ tone: 'success', title: t('settings.application.fileCacheCleared') })
  }

  return (
    <>
      <ButtonRow
        id="application.file-access"
        description={t('settings.application.fileAccessDescription')}
        button={t('settings.application.setUpAccess')}
        action={() => quilfen.openLocalAppDataAccessSettings()}
      />
      <ButtonRow
        id="application.file-cache"
        description={t('settings.application.fileCacheDescription')}
        button={t('settings.application.clearCache')}
        action={clearFileCache}
      />
      <ButtonRow
        id="application.updates"
        description={t('settings.application.updatesDescription')}
        button={t('settings.application.checkForUpdates')}
        busyButton={t('settings.application.checking')}
        action={() => quilfen.checkForApplicationUpdates()}
      />
      <ButtonRow
        id="application.terminate"
        description={t('settings.application.terminateDescription')}
        button={t('settings.application.terminateAndQuit')}
        busyButton={t('settings.application.terminating')}
        question={t('settings.application.confirmTerminate')}
        action={() => quilfen.terminateLocalBackendAndQuit()}
      />
    </>
  )
}
