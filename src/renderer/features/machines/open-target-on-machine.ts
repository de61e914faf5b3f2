import type { MachineTarget } from '../../../domain/alarms/alarm'
import { frontLeafId } from '../../model/selection/front-view'
import { holdTypingForChosen } from '../../model/selection/hold-typing'
import { LOCAL_MACHINE_ID, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openTarget } from '../../model/targets/open-target'
import { connectToServer, connectToThisMac } from './connect-machine'

/** Turns the window to the target's machine first, if it shows another. A forgotten server leads nowhere. */
export async function openTargetOnMachine({ machineId: wanted, ...target }: MachineTarget): Promise<void> {
  if (wanted === machineId(shell.getState())) {
    openTarget(target)
    return
  }
  const connecting = connect(wanted)
  // What is typed on is not meant for the terminal that the machine has shown last.
  const releaseTyping = holdTypingForChosen(
    front => 'paneId' in target && frontLeafId(front) === target.paneId,
  )
  if (await connecting) openTarget(target)
  releaseTyping()
}

function connect(wanted: string) {
  if (wanted === LOCAL_MACHINE_ID) return connectToThisMac()
  const profile = shell.getState().connectionProfiles.find(({ connectionId }) => connectionId === wanted)
  return profile && connectToServer(profile)
}
