import { shell } from '../state/shell-store'
import { machineOwnAddress } from './machine-address'
import { readPortForwards } from './port-forwards'

/**
 * Opens an address that a terminal of the shown machine prints. One that only the machine can reach opens a route there,
 * which the status bar then counts.
 */
export function openTerminalLink(url: string, paneId: string): Promise<void> {
  return openDetected(url, paneId)
}

/** Does the same with a link in one of its documents, which belongs to no terminal. */
export async function openDocumentLink(url: string): Promise<void> {
  // Others may carry a name to log in with.
  if (machineOwnAddress(url)) await openDetected(url, null)
  else await quilfen.openExternalURL(url)
}

async function openDetected(url: string, paneId: string | null): Promise<void> {
  const { routeRemoteLocalhostLinks } = shell.getState().preferences
  const route = await quilfen.openDetectedURL(url, routeRemoteLocalhostLinks, paneId)
  if (route) await readPortForwards()
}
