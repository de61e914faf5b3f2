import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { shell } from '../../model/state/shell-store'
import { connectToSavedMachine } from './connect-machine'

const SHOWN_CONNECTION_KEY = 'quilfen.shown-connection'

/** Connects what the window has shown before its page came back, as after a crash, else the machine used last. */
export function connectToLastMachine(): Promise<ServiceSnapshot | undefined> {
  const shownBefore = sessionStorage.getItem(SHOWN_CONNECTION_KEY)
  const connecting = connectToSavedMachine(shownBefore ?? shell.getState().preferences.lastActiveConnectionId)
  shell.subscribe(
    ({ activeConnectionId }) => activeConnectionId,
    id => sessionStorage.setItem(SHOWN_CONNECTION_KEY, id ?? ''),
    { fireImmediately: true },
  )
  return connecting
}
