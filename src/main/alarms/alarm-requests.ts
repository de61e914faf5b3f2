/*
 * Answers the alarm requests of windows. A request is validated, matched with an earlier one of
 * the same key, held back if a window of its machine is in front, and otherwise handed to
 * showNativeAlarm. A click brings up a window that shows the machine and tells it the target.
 */
import type { AlarmRequest, AlarmResult } from '../../domain/alarms/alarm'
import { type alarmChannels, alarmPushes } from '../../domain/channels/alarm-channels'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { push } from '../../shell/channel'
import { openFile } from '../../shell/desktop'
import { canNotify } from '../../shell/notices/notices'
import { windows } from '../../shell/windows'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import { machineIdOf, type SharedConnections } from '../machines/shared-connections'
import { showNativeAlarm } from './native-alarm'
import { requireAlarmRequest } from './require-alarm-request'

const NOTIFICATION_SETTINGS = 'x-apple.systempreferences:com.apple.Notifications-Settings.extension'
const KEY_KEPT_MS = 10_000

export function alarmRequests(connections: SharedConnections): RequestHandlers<typeof alarmChannels> {
  // One map for all windows, so two of them that send the same key get one alarm and the same
  // answer.
  const recentResults = new Map<string, Promise<AlarmResult>>()

  return {
    showAlarm: (from, request) => {
      const alarm = requireAlarmRequest(request)
      const { key } = alarm
      // Without a key there is nothing to compare, so each request stands alone.
      if (key === undefined) return showAlarm(alarm, from, connections)
      if (!recentResults.has(key)) {
        // Keeps the promise and not its result, so a second request that comes while the first is
        // still under way shares it too.
        recentResults.set(key, showAlarm(alarm, from, connections))
        // The time runs from the first request and repeats do not extend it: after one at 0 s,
        // another at 9 s is still a repeat, one at 11 s is new.
        setTimeout(() => recentResults.delete(key), KEY_KEPT_MS).unref()
      }
      return recentResults.get(key)!
    },
    canShowAlarms: canNotify,
    openNotificationSettings: async () => {
      if (process.platform === 'darwin') await openFile(NOTIFICATION_SETTINGS)
    },
  }
}

async function showAlarm(
  alarm: AlarmRequest,
  from: Asker,
  connections: SharedConnections,
): Promise<AlarmResult> {
  const asker = from.window
  const machine = connections.find(from)?.key
  // Computed at each call, since windows may open, close or change machines before the click. The
  // asker stands first and is therefore preferred as long as it still shows the machine.
  const windowsOfMachine = () =>
    [asker, ...windows('main')].filter(
      ({ windowId }) => machine && connections.activeConnection(windowId)?.key === machine,
    )

  // The asker is named separately because the list is empty if it has no machine.
  if (alarm.delivery === 'background-only' && [asker, ...windowsOfMachine()].some(isInFront)) {
    return { shown: false, reason: 'suppressed-foreground', message: t('main.alarms.suppressed') }
  }
  return showNativeAlarm(machine ?? '', alarm, () => {
    // The alarm stands for all windows of its machine, and the one that has asked may have left it.
    const [window = asker] = windowsOfMachine()
    // The fallback is the asker itself, which may have been closed since.
    if (!window.state.open) return
    window.raise()
    if (!alarm.target || !machine) return
    push(window.windowId, alarmPushes.onAlarmActivated, {
      ...alarm.target,
      machineId: machineIdOf(machine),
    })
  })
}

/**
 * A window that is focused but minimised does not count as in front.
 */
function isInFront({ state }: AppWindow): boolean {
  return state.focused && !state.minimised
}
