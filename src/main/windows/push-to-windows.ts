import { push } from '../../shell/channel'
import { windows } from '../../shell/windows'

export function pushToWindows(channel: string, value: unknown): void {
  for (const { page } of windows()) push(page, channel, value)
}
