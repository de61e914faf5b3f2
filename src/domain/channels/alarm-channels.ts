import type { AlarmRequest, AlarmResult, MachineTarget } from '../alarms/alarm'
import { pushed, request } from './channel'

export const alarmChannels = {
  showAlarm: request<(alarm: AlarmRequest) => AlarmResult>('alarms:show'),
  /** Whether the desktop has a place for them now. */
  canShowAlarms: request<() => boolean>('alarms:can-show'),
  /** Does nothing on other systems than macOS. */
  openNotificationSettings: request<() => void>('alarms:open-settings'),
}

export const alarmPushes = {
  onAlarmActivated: pushed<MachineTarget>('alarms:activated'),
  /** Reaches one window for each alarm that was shown with sound. */
  onChimeRequested: pushed<void>('alarms:chime'),
}
