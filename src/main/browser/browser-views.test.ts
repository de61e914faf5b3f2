/*
 * Checks how BrowserViews tidies up when a window closes while the way to a page's machine still
 * opens. The test settles the tunnel's promise by hand, so the closing falls between the request
 * and the page. BrowserViews and MachineNetworks run for real over mocked partitions and pages;
 * the outcome is read from the partitions of opened pages and the calls of release.
 */
import { expect, test, vi } from 'vitest'
import type { BrowserPage } from '../../shell/browser-page'
import type { SharedConnections } from '../machines/shared-connections'
import type { SSHTunnels } from '../machines/ssh-tunnels'
import { standInWindow } from '../testing/stand-in-window'
import type { BrowserHistoryStore } from './browser-history-store'
import { BrowserViews } from './browser-views'
import { MachineNetworks } from './machine-networks'
import type { SitePermissions } from './site-permissions'

const opened = vi.hoisted(() => [] as string[])
vi.mock('./page-script', () => ({ givePageScript() {} }))
vi.mock('../../shell/partitions', () => ({ partition: () => ({ route: async () => {} }) }))
vi.mock('../../shell/browser-pages', () => ({
  openPage: async (_window: unknown, partition: string): Promise<BrowserPage> => {
    opened.push(partition)
    return {} as BrowserPage
  },
}))

test('a window that closes while its way into a machine opens leaves neither page nor tunnel', async () => {
  const release = vi.fn()
  let openTunnel = () => {}
  const tunnel = new Promise<void>(resolve => {
    openTunnel = resolve
  })
  const open = async () => {
    await tunnel
    return { port: 1, release }
  }
  const networks = new MachineNetworks(() => ({ openNetwork: open, openPort: open }))
  const connections = { onSnapshot() {}, activeConnection() {} } as unknown as SharedConnections
  const views = new BrowserViews(
    networks,
    {} as BrowserHistoryStore,
    {} as SitePermissions,
    connections,
    {} as SSHTunnels,
  )
  const { caller, close } = standInWindow(1)
  const storage = { serviceId: crypto.randomUUID(), partition: 'persist:one', detour: 'everything' } as const
  const box = { x: 0, y: 0, width: 1, height: 1 }
  // create runs without a pause until it awaits the view, so the page is registered and the window
  // followed before close() is called.
  const creating = views.create(caller.window, crypto.randomUUID(), storage, box, 'about:blank')
  close()
  openTunnel()
  await expect(creating).rejects.toThrow('Browser view is unavailable.')
  // The refusal and the release travel on separate chains of promises, so the release may come
  // later.
  await vi.waitFor(() => expect(release).toHaveBeenCalledOnce())
  expect(opened).toEqual([])
})
