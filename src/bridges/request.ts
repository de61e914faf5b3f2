import { MACHINE_SHOWN } from '../domain/channels/machine-channels'
import { ask, tell } from '../shell/page/channel'

let shownMachine = ''

/** Asks the core, and names the machine that the page shows: what is asked of a machine is asked of that one. */
export function request(channel: string, ...words: unknown[]): Promise<unknown> {
  return ask(channel, shownMachine, ...words)
}

/** From now on the page's requests are about this machine, and it hears its events. */
export function showMachine(machineId: string): void {
  shownMachine = machineId
  tell(MACHINE_SHOWN, machineId)
}

export function isShownMachine(machineId: string): boolean {
  return machineId === shownMachine
}
