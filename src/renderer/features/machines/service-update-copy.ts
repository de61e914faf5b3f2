import { t } from '../../../locales/i18n'
import type { ServiceUpdateDetails, ServiceUpdateProgress } from './connection-dialogs'

interface ServiceUpdateCopy {
  title: string
  introduction: string
  consequence: string
  confirmLabel: string
}

/** What the user is asked. An update that moves the files of running sessions says so. */
export function serviceUpdateCopy(details: ServiceUpdateDetails): ServiceUpdateCopy {
  const machine = details.machineName
  if (details.temporaryRuntimeMigrationRequired) {
    return {
      title: t('shell.serviceUpdate.migration.title'),
      introduction: t('shell.serviceUpdate.migration.introduction'),
      consequence: t('shell.serviceUpdate.migration.consequence', { machine }),
      confirmLabel: t('shell.serviceUpdate.migration.confirm'),
    }
  }
  return {
    title: t('shell.serviceUpdate.normal.title'),
    introduction: t('shell.serviceUpdate.normal.introduction', { machine }),
    consequence: t('shell.serviceUpdate.normal.consequence'),
    confirmLabel: t('shell.serviceUpdate.normal.confirm'),
  }
}

/** From which version to which, where there is an earlier one. */
export function versionLine(
  { currentVersion, targetVersion }: ServiceUpdateProgress,
  firstInstallKey: 'app.serviceUpdate.installVersion' | 'app.serviceUpdate.installingVersion',
): string {
  return currentVersion
    ? `${currentVersion} → ${targetVersion}`
    : t(firstInstallKey, { version: targetVersion })
}
