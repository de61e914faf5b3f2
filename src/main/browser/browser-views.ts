import { randomUUID } from 'node:crypto'
import type { BrowserBounds, BrowserViewSnapshot } from '../../domain/browser/browser-view'
import { browserPushes } from '../../domain/channels/browser-channels'
import type { AppWindow } from '../../shell/app-window'
import type { BrowserPage } from '../../shell/browser-page'
import { openPage } from '../../shell/browser-pages'
import { push } from '../../shell/channel'
import type { DetourKind } from '../../shell/network/proxy-messages'
import { partition } from '../../shell/partitions'
import type { Off } from '../../shell/subscription'
import type { BrowserHistoryStore } from './browser-history-store'
import { BrowserView, type ViewEvent } from './browser-view'
import type { MachineNetworks } from './machine-networks'
import { givePageScript } from './page-script'
import type { SitePermissions } from './site-permissions'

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
    private readonly isRoute: (port: number) => boolean,
  ) {}

  /** Gives the page that the window has under this id, or makes one. */
  async create(
    window: AppWindow,
    id: string,
    storage: PageStorage,
    bounds: BrowserBounds,
    url: string,
  ): Promise<BrowserViewSnapshot> {
    const earlier = this.entries.get(keyOf(window, id))
    // A page never moves between partitions or networks.
    const isUsable = earlier?.partition === storage.partition && earlier.detour === storage.detour
    if (earlier && !isUsable) this.destroy(window, id)
    const entry = earlier && isUsable ? earlier : this.open(window, id, storage)
    const view = await entry.view
    if (entry !== earlier) {
      view.begin(url)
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

  private open(window: AppWindow, id: string, storage: PageStorage): Entry {
    const { serviceId, partition, detour } = storage
    const network = this.networks.attach(partition, serviceId, detour)
    const entry: Entry = {
      ...storage,
      window,
      network,
      hasEnded: false,
      view: network
        .then(() => this.openPage(window, partition, () => entry.hasEnded))
        .then(page => this.createView(id, page, entry)),
    }
    this.follow(window)
    this.entries.set(keyOf(window, id), entry)
    entry.view.catch(() => this.release(id, entry))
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

  private createView(id: string, page: BrowserPage, entry: Entry): BrowserView {
    const { window, serviceId, detour } = entry
    const tell = (event: ViewEvent) => {
      push(window.page, browserPushes.onBrowserViewEvent.name, { id, ...event })
    }
    const view = new BrowserView(id, serviceId, detour !== null, page, {
      tell,
      adopt: (popup, url, inBackground) => {
        const childId = this.adopt(popup, entry)
        tell({ type: 'open-requested', url, childId, inBackground })
      },
      visited: (url, title) => this.history.record(url, title),
      isRoute: this.isRoute,
      ended: () => {
        this.release(id, entry)
        tell({ type: 'close-requested' })
      },
    })
    this.permissions.configureBrowserPermissions(view)
    return view
  }

  /** A popup lives on when its opener is closed, and keeps the way through the machine open. */
  private adopt(page: BrowserPage, { window, serviceId, partition, detour }: Entry): string {
    const id = randomUUID()
    const network = this.networks.attach(partition, serviceId, detour)
    // Without its machine it loads nothing, and says so.
    network.catch(() => {})
    const entry: Entry = {
      window,
      serviceId,
      partition,
      detour,
      network,
      hasEnded: false,
      view: undefined as never,
    }
    const view = this.createView(id, page, entry)
    entry.view = Promise.resolve(view)
    this.entries.set(keyOf(window, id), entry)
    // Its news come after that of its opening.
    setImmediate(() => entry.hasEnded || view.listen())
    return id
  }

  private release(id: string, entry: Entry): void {
    if (entry.hasEnded) return
    entry.hasEnded = true
    const key = keyOf(entry.window, id)
    if (this.entries.get(key) === entry) this.entries.delete(key)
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

const UNAVAILABLE = 'Browser view is unavailable.'

function keyOf({ page }: AppWindow, id: string): string {
  return `${page}/${id}`
}
