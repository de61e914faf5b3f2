/*
 * Shows whether notifications are permitted and lets the user send a test alarm. The permission is
 * read again when the window regains focus, and the outcome of a test takes the place of its text.
 * A test asks for permission first and raises the alarm only when that is granted.
 */
import { useState, useSyncExternalStore } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import { t } from '../../../../locales/i18n'
import { IS_MAC } from '../../../kit/keys/is-mac'
import { useTranslator } from '../../../kit/localization/use-translator'
import { raiseAlarm } from '../../alarms/raise-alarm'
import { usePreference } from '../edit-preferences'
import { SettingRow } from '../rows/setting-rows'
import { showSettingsFailure } from '../settings-store'

export function TestAlarmRow() {
  const { t } = useTranslator()
  // The permission is read at each render as well as on focus. It is a string and compares by
  // value, so an unchanged answer causes no further render. The subscribe function stands outside
  // the component, or React would subscribe anew at each render.
  const permission = useSyncExternalStore(onWindowFocus, () => quilfen.getNotificationPermission())
  const { value: sound } = usePreference('alarmSound')
  const [testStatus, setTestStatus] = useState<string>()
  const test = async () => {
    setTestStatus(t('settings.alarms.sendingTest'))
    // A failure is turned into its message here, so the row ends with a text either way and does
    // not stay at the sending note.
    setTestStatus(await sendTestAlarm({ sound }).catch(shownErrorMessage))
  }
  const openSystemSettings = () => quilfen.openNotificationSettings().catch(showSettingsFailure)

  // Once a test has been started, its status hides the permission text for as long as the row is
  // mounted.
  return (
    <SettingRow id="alarms.test" description={testStatus ?? permissionText(permission)}>
      <div className="settings-row-buttons">
        {IS_MAC && permission === 'denied' && (
          <button type="button" className="button" onClick={openSystemSettings}>
            {t('settings.alarms.openSettings')}
          </button>
        )}
        <button type="button" className="button" onClick={test}>
          {t('settings.rows.alarms.test.label')}
        </button>
      </div>
    </SettingRow>
  )
}

/** The user may come back from changing the permission in the system's settings. */
function onWindowFocus(listener: () => void): () => void {
  addEventListener('focus', listener)
  return () => removeEventListener('focus', listener)
}

/** Gives what became of it, in words. */
async function sendTestAlarm({ sound }: { sound: boolean }): Promise<string> {
  if ((await quilfen.requestNotificationPermission()) !== 'granted') {
    return t(IS_MAC ? 'settings.alarms.permission.notGranted' : 'main.alarms.unsupported')
  }
  const result = await raiseAlarm({
    title: t('settings.alarms.test.title'),
    subtitle: t('settings.alarms.test.subtitle'),
    body: t('settings.alarms.test.body'),
    category: 'test',
    sound,
  })
  // An alarm that was not shown gives its own message, or the general text when that is empty.
  return result.shown ? t('app.alarms.testShown') : result.message || t('app.alarms.notDisplayed')
}

/** Other desktops than the Mac's deny nothing: they lack a notification service. */
function permissionText(permission: string): string {
  if (permission === 'granted') return t('settings.alarms.permission.granted')
  // Anything but 'granted' and 'denied' counts as not decided yet.
  if (permission !== 'denied') return t('settings.alarms.permission.default')
  return t(IS_MAC ? 'settings.alarms.permission.denied' : 'main.alarms.unsupported')
}
