import type { PushChannel } from '../../domain/channels/channel'
import { windowsUsing } from '../../domain/channels/channels'
import { push } from '../../shell/channel'
import { windows } from '../../shell/windows'

/** Reaches all windows that the channel is meant for. */
export function pushToWindows<Value>(channel: PushChannel<Value>, value: NoInfer<Value>): void {
  for (const role of windowsUsing(channel.name))
    for (const { windowId } of windows(role)) push(windowId, channel, value)
}
