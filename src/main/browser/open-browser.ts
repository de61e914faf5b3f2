/*
 * Builds the parts of the browser and returns the three that callers need. History and permissions
 * each keep a JSON file in the data folder. A single SitePermissions serves the views, the caller
 * and the route changes of the tunnels, so they all work on the same grants and the same set of
 * pages.
 */
import { join } from 'node:path'
import type { SharedConnections } from '../machines/shared-connections'
import type { SSHTunnels } from '../machines/ssh-tunnels'
import type { BrowserCredentialStore } from '../passwords/browser-credential-store'
import { configureBrowserLogins } from '../passwords/browser-logins'
import { BrowserHistoryStore } from './browser-history-store'
import { BrowserPermissionStore } from './browser-permission-store'
import { BrowserViews } from './browser-views'
import { MachineNetworks } from './machine-networks'
import { reportDownloads } from './report-downloads'
import { SitePermissions } from './site-permissions'

export interface Browser {
  views: BrowserViews
  history: BrowserHistoryStore
  permissions: SitePermissions
}

export function openBrowser(
  connections: SharedConnections,
  tunnels: SSHTunnels,
  dataFolder: string,
  vault: BrowserCredentialStore,
): Browser {
  configureBrowserLogins(vault)
  reportDownloads()
  const history = new BrowserHistoryStore(join(dataFolder, 'browser-history.json'))
  const permissions = new SitePermissions(
    new BrowserPermissionStore(join(dataFolder, 'browser-permissions.json')),
  )
  // The machine is looked up at each attach, not once here.
  const networks = new MachineNetworks(serviceId => tunnels.siteMachine(serviceId))
  // A grant depends on who answers at an address, so open pages get theirs anew when routes
  // change.
  tunnels.routesChanged(() => permissions.followRoutes())
  const views = new BrowserViews(networks, history, permissions, connections, tunnels)
  return { views, history, permissions }
}
