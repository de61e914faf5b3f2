import type { AlarmRequest, AlarmResult } from '../../domain/alarms/alarm'
import { alarmPushes } from '../../domain/channels/alarm-channels'
import { errorMessage } from '../../domain/error-message'
import { t } from '../../locales/i18n'
import { push } from '../../shell/channel'
import { inTime } from '../../shell/in-time'
import { canNotify, notify } from '../../shell/notices/notices'
import { windows } from '../../shell/windows'
import { ActiveAlarmRegistry } from './active-alarm-registry'

const CONFIRMATION_LIMIT_MS = 5000
/** One machine that raises more would cover the desktop, and with them the alarms of all others. */
const MOST_ALARMS_A_MINUTE = 20

const activeNativeAlarms = new ActiveAlarmRegistry()
/** How many each machine has raised in the last minute. */
const recentAlarms = new Map<string, number>()

type NativeAlarm = Pick<AlarmRequest, 'title' | 'subtitle' | 'body' | 'category' | 'sound'>

/** Hands an alarm of a machine to the desktop. Why nothing was shown is part of the answer. */
export async function showNativeAlarm(
  machine: string,
  alarm: NativeAlarm,
  onClick: () => void,
): Promise<AlarmResult> {
  if (recentAlarms.get(machine) === MOST_ALARMS_A_MINUTE)
    return failed('This machine raises too many alarms.')
  countAlarm(machine, 1)
  setTimeout(countAlarm, 60_000, machine, -1).unref()
  const delivered = deliver(alarm, onClick).catch(error => failed(errorMessage(error)))
  const result = (await inTime(delivered, CONFIRMATION_LIMIT_MS)) ?? failed(t('main.alarms.unconfirmed'))
  // The desktop does not know our sound.
  const [player] = windows('main')
  if (result.shown && alarm.sound && player) push(player.windowId, alarmPushes.onChimeRequested)
  return result
}

function countAlarm(machine: string, change: 1 | -1): void {
  recentAlarms.set(machine, (recentAlarms.get(machine) ?? 0) + change)
}

async function deliver(
  { title, subtitle, body, category }: NativeAlarm,
  onClick: () => void,
): Promise<AlarmResult> {
  if (!(await canNotify()))
    return { shown: false, reason: 'unsupported', message: t('main.alarms.unsupported') }
  const notice = await notify({ title, subtitle, body, clickLabel: t('common.actions.open') })
  activeNativeAlarms.track(notice, category)
  notice.clicked(() => {
    // The click has opened the window, whose rail shows the other finished agents.
    if (category === 'completion') activeNativeAlarms.dismiss(category)
    onClick()
  })
  return { shown: true }
}

function failed(message: string): AlarmResult {
  return { shown: false, reason: 'failed', message }
}
