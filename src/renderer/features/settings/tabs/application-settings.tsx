import { IS_MAC } from '../../../kit/keys/is-mac'
import { useTranslator } from '../../../kit/localization/use-translator'
import { ButtonRow } from '../rows/setting-rows'

export function ApplicationSettings() {
  const { t } = useTranslator()

  return (
    <>
      <ButtonRow
        id="application.file-access"
        description={t('settings.application.fileAccessDescription')}
        button={t('settings.application.setUpAccess')}
        disabled={!IS_MAC}
        action={() => quilfen.openLocalAppDataAccessSettings()}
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
