import type { AlarmRequest, AlarmResult } from '../../../domain/alarms/alarm'
import { fitAlarm } from '../../../domain/alarms/fit-alarm'
import { errorMessage } from '../../../domain/error-message'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'

interface Alarm extends Omit<AlarmRequest, 'sound' | 'delivery' | 'key'> {
  /** What tells the event from all others of the shown machine, so that its windows raise one alarm together. */
  event?: (string | number)[]
  /** In place of the user's saved choice. */
  sound?: boolean
}

/** Asks the desktop for an alarm in the way that the user has chosen. Never rejects. */
export async function raiseAlarm({ event, ...alarm }: Alarm): Promise<AlarmResult> {
  const state = shell.getState()
  const { alarmSound, alarmDelivery } = state.preferences
  const request = fitAlarm({
    sound: alarmSound,
    delivery: alarm.category === 'test' ? 'always' : alarmDelivery,
    key: event && JSON.stringify([machineId(state), ...event]),
    ...alarm,
  })
  try {
    return await quilfen.showAlarm(request)
  } catch (failure) {
    return { shown: false, reason: 'failed', message: errorMessage(failure) }
  }
}
