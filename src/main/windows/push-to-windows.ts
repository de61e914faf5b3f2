import { windowsUsing } from '../../domain/channels/channels'
import { push } from '../../shell/channel'
import { windows } from '../../shell/windows'

/** Reaches all windows that the channel is meant for. */
export function pushToWindows(channel: string, value: unknown): void {
  for (const role of windowsUsing(channel))
    for (const { windowId } of windows(role)) push(windowId, channel, value)
}
