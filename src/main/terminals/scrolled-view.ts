import { machinePushes } from '../../domain/channels/machine-channels'
import type { MachineEvent, TerminalFrameEvent } from '../../domain/service/service-event'
import type { TerminalSnapshot } from '../../domain/terminals/grid'
import { push } from '../../shell/channel'

/**
 * The windows that show a pane share one view of it. When one has moved the view, the others get a change that fits
 * no picture, and a page that cannot apply a change fetches the whole view.
 */
export function tellOfNewView(
  machineId: string,
  { grid, ...view }: TerminalSnapshot,
  windowIds: readonly number[],
): void {
  const event: TerminalFrameEvent = {
    ...view,
    kind: 'terminalFrame',
    sequence: '0',
    baseOutputSequence: view.outputSequence,
    rowPatches: [],
    screen: grid.screen,
    input: grid.input,
  }
  const told: MachineEvent = { machineId, event }
  for (const windowId of windowIds) push(windowId, machinePushes.onServiceEvent, told)
}
