/*
 * Explains alarms before the permission is requested. Allowing submits the dialog to enableAlarms;
 * either answer ends with alarmPermissionUnasked set to false.
 */
import { Bell } from 'lucide-react'
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { enableAlarms } from './alarm-permission'
import { firstRun } from './first-run-store'

/** Comes before the desktop's own question, which can be asked only once. */
export function AlarmPrompt() {
  const { t } = useTranslator()
  // Puts the question off in the store only, so readAlarmPermission can raise it again while the
  // permission is still "default".
  const close = () => firstRun.setState({ alarmPermissionUnasked: false })

  return (
    <Dialog
      icon={<Bell />}
      title={t('app.alarmPrompt.title')}
      explanation={t('app.alarmPrompt.detail')}
      onSubmit={enableAlarms}
      footer={
        <>
          <button type="button" className="button" onClick={close}>
            {t('common.actions.notNow')}
          </button>
          <button type="submit" className="primary-button">
            {t('app.alarmPrompt.allow')}
          </button>
        </>
      }
    />
  )
}
