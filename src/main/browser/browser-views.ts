import { randomUUID } from 'node:crypto'
import type { BrowserBounds, BrowserViewSnapshot } from '../../domain/browser/browser-view'
import { browserPushes } from '../../domain/channels/browser-channels'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import type { AppWindow } from '../../shell/app-window'
import type { BrowserPage } from '../../shell/browser-page'
import { openPage } from '../../shell/browser-pages'
import { push } from '../../shell/channel'
import type { DetourKind } from '../../shell/network/proxy-messages'
import { partition } from '../../shell/partitions'
import type { Off } from '../../shell/subscription'
import type { SharedConnections } from '../machines/shared-connections'
import type { SSHTunnels } from '../machines/ssh-tunnels'
import type { BrowserHistoryStore } from './browser-history-store'
import { BrowserView, type ViewEvent } from './browser-view'
import type { MachineNetworks } from './machine-networks'
import { PageRoute } from './page-route'
import { givePageScript } from './page-script'
import type { SitePermissions } from './site-permissions'
import { TabRecord } from './tab-record'

interface PageStorage {
  serviceId: string
  partition: string
  /** What the page leaves to its machine; nothing on this computer. */
  detour: DetourKind | null
}

/** A page that a window has asked for, from the first moment on. */
interface Entry extends PageStorage {
  window: AppWindow
  /** Rejects when there will be none. */
  view: Promise<BrowserView>
  /** Settles when the page may load, and gives what ends its use of the machine. */
  network: Promise<Off>
  /** The connection to its machine. */
  client: ServiceClient | undefined
  tab: TabRecord
  /** Only on another machine. */
  route: PageRoute | undefined
  /** From when its tab can lead it. */
  shown?: BrowserView
  hasEnded: boolean
}

/** All browser pages of the application. The same id in two windows names two pages. */
export class BrowserViews {
  private readonly entries = new Map<string, Entry>()
  private readonly followed = new WeakSet<AppWindow>()

  constructor(
    private readonly networks: MachineNetworks,
    private readonly history: BrowserHistoryStore,
    private readonly permissions: SitePermissions,
    private readonly connections: SharedConnections,
    private readonly tunnels: SSHTunnels,
  ) {
    connections.onSnapshot(({ client, snapshot }) => {
      for (const entry of this.entries.values())
        if (entry.serviceId === snapshot.serviceId) receive(entry, snapshot, client)
    })
  }

  /** Gives the page that the window has under this id, or makes one. Without an address there has to be one. */
  async create(
    window: AppWindow,
    id: string,
    storage: PageStorage,
    bounds: BrowserBounds,
    url: string | null,
  ): Promise<BrowserViewSnapshot> {
    const earlier = this.entries.get(keyOf(window, id))
    // A page never moves between partitions or networks.
    const isUsable = earlier?.partition === storage.partition && earlier.detour === storage.detour
    if (earlier && !isUsable) this.destroy(window, id)
    if (!(earlier && isUsable) && url === null) throw new Error(UNAVAILABLE)
    const entry = earlier && isUsable ? earlier : this.open(window, id, storage, url!)
    const view = await entry.view
    if (entry !== earlier) {
      view.begin(entry.tab.url)
      entry.shown = view
      // The pane takes its state from the answer, which must not come after newer news.
      setImmediate(() => entry.hasEnded || view.listen())
    }
    view.place(bounds)
    return view.snapshot()
  }

  /** Nothing when the window has no page of this id, or none yet. */
  async find(window: AppWindow, id: string): Promise<BrowserView | undefined> {
    return this.entries.get(keyOf(window, id))?.view.catch(() => undefined)
  }

  destroy(window: AppWindow, id: string): void {
    const entry = this.entries.get(keyOf(window, id))
    if (!entry) return
    this.release(id, entry)
    entry.view.then(
      view => view.close(),
      () => {},
    )
  }

  destroyAll(concerns: (entry: { window: AppWindow; partition: string }) => boolean): void {
    for (const [key, entry] of this.entries) {
      if (concerns(entry)) this.destroy(entry.window, key.replace(/^.*\//, ''))
    }
  }

  /** Their tabs stay, and may open again elsewhere. Settles when what the pages stored is on the disk. */
  async destroyBrowserViewsInPartition(name: string): Promise<void> {
    const closed = partition(name).closePages()
    this.destroyAll(entry => entry.partition === name)
    await closed
  }

  private open(window: AppWindow, id: string, storage: PageStorage, url: string): Entry {
    const entry = this.add(window, id, storage, url, async entry => {
      await entry.network
      return this.createView(id, await this.openPage(window, storage.partition, () => entry.hasEnded), entry)
    })
    this.follow(window)
    entry.view.catch(() => this.release(id, entry))
    return entry
  }

  private add(
    window: AppWindow,
    id: string,
    { serviceId, partition, detour }: PageStorage,
    url: string,
    openView: (entry: Entry) => Promise<BrowserView>,
  ): Entry {
    const shown = this.connections.activeConnection(window.windowId)
    const client = shown?.identity.serviceId === serviceId ? shown.client : undefined
    let settle!: (view: Promise<BrowserView>) => void
    const entry: Entry = {
      window,
      serviceId,
      partition,
      detour,
      network: this.networks.attach(partition, serviceId, detour),
      client,
      tab: new TabRecord(id, url, client, address => entry.shown?.follow(address)),
      route: detour ? new PageRoute(this.tunnels, serviceId) : undefined,
      view: new Promise(resolve => {
        settle = resolve
      }),
      hasEnded: false,
    }
    settle(openView(entry))
    this.entries.set(keyOf(window, id), entry)
    return entry
  }

  /** Rejects when the page is not wanted any more by the time it is there. */
  private async openPage(
    window: AppWindow,
    partition: string,
    hasEnded: () => boolean,
  ): Promise<BrowserPage> {
    givePageScript()
    if (hasEnded()) throw new Error(UNAVAILABLE)
    const page = await openPage(window, partition)
    if (!hasEnded()) return page
    page.close()
    throw new Error(UNAVAILABLE)
  }

  private createView(id: string, page: BrowserPage, entry: Entry, isPopup = false): BrowserView {
    const { window, serviceId, detour } = entry
    const tell = (event: ViewEvent) => {
      push(window.windowId, browserPushes.onBrowserViewEvent, { id, ...event })
    }
    const view = new BrowserView(id, serviceId, detour !== null, page, {
      tell,
      adopt: (popup, url, inBackground) => {
        const childId = this.adopt(popup, url, entry)
        tell({ type: 'open-requested', url, childId, inBackground })
      },
      isPopup,
      led: () => {
        for (const other of this.pagesOf(id)) if (other !== entry) other.shown?.leaveLead()
      },
      visited: (url, title, isUnasked) => {
        if (this.countsVisits(id, entry)) this.history.record(url, title, Date.now(), isUnasked)
      },
      loads: () => {
        if (detour) this.tunnels.portForwards.closeForbidden()
      },
      arrived: (url, isLedByTab) => {
        if (!isLedByTab) entry.tab.save(url)
        void takeWay(entry, view)
      },
      isRoute: port => this.tunnels.portForwards.list().some(({ localPort }) => localPort === port),
      ended: () => {
        this.release(id, entry)
        tell({ type: 'close-requested' })
      },
    })
    this.permissions.configureBrowserPermissions(view)
    return view
  }

  /** Whoever leads a tab in one window leads its pages in the others, too. That is one visit. */
  private countsVisits(id: string, entry: Entry): boolean {
    if (!entry.shown?.isLedByTab) return true
    const pages = this.pagesOf(id)
    return pages[0] === entry && pages.every(({ shown }) => shown?.isLedByTab !== false)
  }

  /** Those of one tab, of which each window has its own. */
  private pagesOf(id: string): Entry[] {
    return [...this.entries].filter(([key]) => key.endsWith(`/${id}`)).map(([, page]) => page)
  }

  /** A popup lives on when its opener is closed, and keeps the way through the machine open. */
  private adopt(page: BrowserPage, url: string, opener: Entry): string {
    const id = randomUUID()
    const entry = this.add(opener.window, id, opener, url, async entry => {
      entry.shown = this.createView(id, page, entry, true)
      return entry.shown
    })
    // Without its machine it loads nothing, and says so.
    entry.network.catch(() => {})
    // Its news come after that of its opening.
    setImmediate(() => entry.hasEnded || entry.shown?.listen())
    return id
  }

  private release(id: string, entry: Entry): void {
    if (entry.hasEnded) return
    entry.hasEnded = true
    const key = keyOf(entry.window, id)
    if (this.entries.get(key) === entry) this.entries.delete(key)
    entry.route?.end()
    entry.view.then(
      view => this.permissions.forget(view),
      () => {},
    )
    entry.network.then(
      leave => leave(),
      () => {},
    )
  }

  /** A new document of the window knows nothing of the pages that the last one had. */
  private follow(window: AppWindow): void {
    if (this.followed.has(window)) return
    this.followed.add(window)
    const destroyAll = () => this.destroyAll(entry => entry.window === window)
    window.loaded(destroyAll)
    window.closed(destroyAll)
  }
}

function receive(entry: Entry, snapshot: ServiceSnapshot, client: ServiceClient): void {
  entry.tab.receive(snapshot, client)
  // A machine that is saved twice has two connections. Only a lost one is replaced.
  if (entry.client?.capabilities.size) return
  entry.client = client
  if (!entry.shown) return
  entry.shown.recover()
  void takeWay(entry, entry.shown)
}

/** After a computer's sleep, a way may end later than the connection. A new one leads the page on. */
async function takeWay({ route }: Entry, view: BrowserView): Promise<void> {
  if (await route?.follow(view.shownURL)) view.recover()
}

const UNAVAILABLE = 'Browser view is unavailable.'

function keyOf({ windowId }: AppWindow, id: string): string {
  return `${windowId}/${id}`
}
