import type { SSHTunnels } from '../machines/ssh-tunnels'
import { BrowserHistoryStore } from './browser-history-store'
import { BrowserViews } from './browser-views'
import { MachineNetworks } from './machine-networks'
import { reportDownloads } from './report-downloads'

export interface Browser {
  views: BrowserViews
  history: BrowserHistoryStore
}

export function openBrowser(tunnels: SSHTunnels, historyPath: string): Browser {
  reportDownloads()
  const history = new BrowserHistoryStore(historyPath)
  const networks = new MachineNetworks(window => tunnels.browserNetwork(window.page))
  return { views: new BrowserViews(networks, history), history }
}
