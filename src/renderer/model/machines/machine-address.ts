import { shouldRouteRemoteURL } from '../../../domain/browser/remote-address'
import { parseWebAddress, type WebAddress } from '../../../domain/web-address'
import { isRemoteMachine } from '../state/selectors'
import { shell } from '../state/shell-store'

/** The address, if it leads to the shown remote machine itself. */
export function machineOwnAddress(url: string): WebAddress | undefined {
  const address = parseWebAddress(url)
  const isOwn = address && isRemoteMachine(shell.getState()) && shouldRouteRemoteURL(address.hostname, true)
  return isOwn ? address : undefined
}
