/*
 * Reads and requests the permission for notifications, and records in the firstRun store whether
 * the question is still open. Once the request has ended, granted, refused or failed, the question
 * counts as asked.
 */
import { t } from '../../../locales/i18n'
import { showErrorToast, showToast } from '../../model/toasts/show-toast'
import { raiseAlarm } from '../alarms/raise-alarm'
import { firstRun } from './first-run-store'

/** Finds out whether the user can still be asked. */
export function readAlarmPermission(): void {
  firstRun.setState({ alarmPermissionUnasked: quilfen.getNotificationPermission() === 'default' })
}

/** Has the desktop ask for its permission, and tries it out. */
export async function enableAlarms(): Promise<void> {
  try {
    const permission = await quilfen.requestNotificationPermission()
    firstRun.setState({ alarmPermissionUnasked: false })
    if (permission !== 'granted') return
    // A granted permission does not prove that alarms appear, so a test alarm is raised, and a
    // warning tells why if it was not shown.
    const result = await raiseAlarm({
      title: t('app.alarms.readyTitle'),
      subtitle: t('app.alarms.readySubtitle'),
      body: t('app.alarms.readyBody'),
      category: 'test',
    })
    if (result.shown) return
    const detail = result.message || t('app.alarms.notDisplayed')
    showToast({ tone: 'warning', title: t('app.alarms.testNotShown'), detail })
  } catch (failure) {
    firstRun.setState({ alarmPermissionUnasked: false })
    showErrorToast(t('app.errors.enableAlarms'), failure)
  }
}
