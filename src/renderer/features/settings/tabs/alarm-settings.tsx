/*
 * Lays out the alarm tab: switches for the events that raise an alarm, a choice of when alarms are
 * delivered, a sound switch and a row for trying them out. Each control spreads what usePreference
 * gives into its row, value and change handler together, so the component holds no state of its
 * own.
 */
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import { usePreference } from '../edit-preferences'
import { SettingRow, SettingsHeading, SwitchRow } from '../rows/setting-rows'
import { TestAlarmRow } from './test-alarm-row'

/**
 * The hook calls stand inside the JSX and must run in the same order at every render, so no row
 * may be put behind a condition without moving its call out first. TestAlarmRow reads the same
 * alarmSound preference as the switch above it.
 */
export function AlarmSettings() {
  const { t } = useTranslator()

  return (
    <>
      <SettingsHeading
        title={t('settings.alarms.introTitle')}
        description={t('settings.alarms.introDescription')}
      />
      <SwitchRow
        id="alarms.task-done"
        description={t('settings.alarms.taskDoneDescription')}
        {...usePreference('terminalCompletionAlarms')}
      />
      <SwitchRow
        id="alarms.agent-done"
        description={t('settings.alarms.agentDoneDescription')}
        {...usePreference('agentCompletionAlarms')}
      />
      <SwitchRow
        id="alarms.agent-attention"
        description={t('settings.alarms.agentAttentionDescription')}
        {...usePreference('agentAttentionAlarms')}
      />
      <SwitchRow
        id="alarms.quillfen-notifications"
        description={t('settings.alarms.quillfenNotificationsDescription')}
        {...usePreference('quillfenNotifications')}
      />
      <SettingRow id="alarms.delivery">
        <AppSelect
          ariaLabel={t('settings.rows.alarms.delivery.label')}
          options={[
            { value: 'background-only', label: t('settings.alarms.deliveryOptions.backgroundOnly') },
            { value: 'always', label: t('settings.alarms.deliveryOptions.always') },
          ]}
          {...usePreference('alarmDelivery')}
        />
      </SettingRow>
      <SwitchRow
        id="alarms.sound"
        description={t('settings.alarms.soundDescription')}
        {...usePreference('alarmSound')}
      />
      <TestAlarmRow />
    </>
  )
}
