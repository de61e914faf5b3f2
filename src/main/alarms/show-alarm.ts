import type { AlarmResult } from '../../domain/alarms/alarm'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { requireAlarmRequest } from './alarm-request'

/** Why nothing was shown is part of the answer. The client cannot raise notifications of the desktop yet. */
export function showAlarm({ state }: AppWindow, alarm: unknown): AlarmResult {
  const { delivery } = requireAlarmRequest(alarm)
  if (delivery === 'background-only' && state.focused && !state.minimised) {
    return { shown: false, reason: 'suppressed-foreground', message: t('main.alarms.suppressed') }
  }
  return { shown: false, reason: 'unsupported', message: t('main.alarms.unsupported') }
}
