/*
 * Chooses the translated texts for the dialogs that ask about a service update and show its
 * progress. The current version decides first: null means that nothing is installed yet and
 * selects the install wording. Otherwise the question distinguishes an update that has to migrate
 * the temporary runtime from an ordinary one, while the progress text does not.
 */
import { t } from '../../../locales/i18n'
import type { ServiceUpdateDetails, ServiceUpdateProgress } from './connection-dialogs'

interface ServiceUpdateCopy {
  eyebrow: string
  title: string
  introduction: string
  consequence: string
  laterLabel: string
  confirmLabel: string
}

/** What the user is asked. A first install says what it is, and an update that moves the files of running sessions so. */
export function serviceUpdateCopy(details: ServiceUpdateDetails): ServiceUpdateCopy {
  const machine = details.machineName
  // Has to come before the migration check, so that a first install gets its own wording whatever
  // the migration flag says.
  if (details.currentVersion === null) {
    return {
      eyebrow: t('shell.serviceUpdate.install.eyebrow'),
      title: t('shell.serviceUpdate.install.title'),
      introduction: t('shell.serviceUpdate.install.introduction', { machine }),
      consequence: t('shell.serviceUpdate.install.consequence'),
      laterLabel: t('common.actions.notNow'),
      confirmLabel: t('shell.serviceUpdate.install.confirm'),
    }
  }
  // Shared by both kinds of update. Each return below spreads it and adds the other four texts.
  const update = { eyebrow: t('app.serviceUpdate.consentEyebrow'), laterLabel: t('app.serviceUpdate.later') }
  if (details.temporaryRuntimeMigrationRequired) {
    return {
      ...update,
      title: t('shell.serviceUpdate.migration.title'),
      introduction: t('shell.serviceUpdate.migration.introduction'),
      consequence: t('shell.serviceUpdate.migration.consequence', { machine }),
      confirmLabel: t('shell.serviceUpdate.migration.confirm'),
    }
  }
  return {
    ...update,
    title: t('shell.serviceUpdate.normal.title'),
    introduction: t('shell.serviceUpdate.normal.introduction', { machine }),
    consequence: t('shell.serviceUpdate.normal.consequence'),
    confirmLabel: t('shell.serviceUpdate.normal.confirm'),
  }
}

/** What the user reads meanwhile. */
export function serviceUpdateProgressCopy({ machineName: machine, currentVersion }: ServiceUpdateProgress): {
  title: string
  detail: string
} {
  // The same test for a first install as in the question, so that the user who agreed to an
  // install does not then read of an update.
  return currentVersion === null
    ? {
        title: t('shell.serviceUpdate.install.progressTitle'),
        detail: t('shell.serviceUpdate.install.progressDetail', { machine }),
      }
    : { title: t('app.serviceUpdate.title'), detail: t('app.serviceUpdate.detail', { machine }) }
}

/** From which version to which, where there is an earlier one. */
export function versionLine(
  { currentVersion, targetVersion }: ServiceUpdateProgress,
  firstInstallKey: 'app.serviceUpdate.installVersion' | 'app.serviceUpdate.installingVersion',
): string {
  // From 1.2.0 to 1.3.0 this gives "1.2.0 → 1.3.0". Without an earlier version the caller's key
  // decides the wording, as the question speaks of an install to come and the progress dialog of
  // one under way.
  return currentVersion
    ? `${currentVersion} → ${targetVersion}`
    : t(firstInstallKey, { version: targetVersion })
}
