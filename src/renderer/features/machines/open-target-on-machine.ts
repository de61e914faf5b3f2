import type { MachineTarget } from '../../../domain/alarms/alarm'
import { LOCAL_MACHINE_ID, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openTarget } from '../../model/targets/open-target'
import { connectToServer, connectToThisMac } from './connect-machine'

/** Turns the window to the target's machine first, if it shows another. A forgotten server leads nowhere. */
export async function openTargetOnMachine({ machineId: wanted, ...target }: MachineTarget): Promise<void> {
  if (wanted === machineId(shell.getState()) || (await connect(wanted))) openTarget(target)
}

function connect(wanted: string) {
  if (wanted === LOCAL_MACHINE_ID) return connectToThisMac()
  const profile = shell.getState().connectionProfiles.find(({ connectionId }) => connectionId === wanted)
  return profile && connectToServer(profile)
}
