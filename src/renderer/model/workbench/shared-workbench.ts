import type { WorkbenchItem, WorkbenchLayout } from '../../../domain/workbench/layout'
import { reconcileWorkbench } from '../../../domain/workbench/reconcile'
import { readSharedWorkbenchView, type StoredLayout } from '../../../domain/workbench/shared-view'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { type WorkbenchService, WorkbenchViewSync } from './workbench-view-sync'

export interface WorkbenchPage extends WorkbenchService {
  read(): ShownWorkbench
  /** Called when `layout` has become another one. */
  layoutChanged(): void
  /** What is stored may have changed without a new snapshot. */
  saveEnded?(): void
  failed(failure: unknown): void
}

/** What the page shows at the moment. */
export interface ShownWorkbench {
  snapshot: ServiceSnapshot | null
  /** Null for the temporary tabs. */
  workspaceId: string | null
  /** The open browser pages, then the open documents. */
  auxiliaryItems: readonly WorkbenchItem[]
  /** Whether everything that the stored layout names is open here, so that this page may replace it. */
  writable: boolean
  /** While session tabs follow a move there are layouts in between, which nobody else should get. */
  moveInProgress: boolean
}

export type LayoutTransform = (layout: WorkbenchLayout) => WorkbenchLayout

export interface StoredWorkbench {
  /** 0 while nothing is stored. */
  revision: number
  layout: WorkbenchLayout | undefined
  /** The newest revision that this page has not made itself. Only such a one can name views that are not open here. */
  revisionOfOthers: number
}

/**
 * The layout of the shown workspace, which all clients of its service share. Call `refresh` whenever the page's
 * state has changed: it works the layout out anew and stores it when it came out different.
 */
export class SharedWorkbench {
  layout: WorkbenchLayout = { groups: [], items: [], serviceTrees: {} }
  #layoutText = JSON.stringify(this.layout)
  #inputs: readonly unknown[] = []
  #wasWritable = false
  #observed: ServiceSnapshot | undefined
  #records = new Map<string, StoredLayout | undefined>()
  readonly #sync: WorkbenchViewSync

  constructor(private readonly page: WorkbenchPage) {
    this.#sync = new WorkbenchViewSync(
      page,
      () => {
        this.refresh()
        page.saveEnded?.()
      },
      failure => page.failed(failure),
    )
  }

  refresh(): void {
    const { snapshot, workspaceId, auxiliaryItems, writable, moveInProgress } = this.page.read()
    const tabs = snapshot && scopeTabs(snapshot, workspaceId)
    if (!snapshot || !tabs) return

    const scope = { serviceId: snapshot.serviceId, workspaceId }
    this.#observe(snapshot)
    if (writable && !this.#wasWritable) this.#sync.retry(scope)
    this.#wasWritable = writable

    const draft = this.#sync.draft(scope)
    const saved = this.#sync.saved(scope)
    const mayStore = writable && !moveInProgress && !draft && this.#isReadable(saved)
    const inputs = [snapshot, workspaceId, JSON.stringify(auxiliaryItems), mayStore, draft, saved]
    if (inputs.every((input, index) => input === this.#inputs[index])) return
    this.#inputs = inputs

    const previous = draft ?? saved?.layout ?? null
    this.#show(reconcileWorkbench(previous, tabs, auxiliaryItems))
    if (mayStore && JSON.stringify(saved?.layout) !== this.#layoutText) {
      this.#sync.submit(scope, this.layout, 'derived')
    }
  }

  stored(snapshot: ServiceSnapshot | null, workspaceId: string | null): StoredWorkbench {
    if (!snapshot) return { revision: 0, layout: undefined, revisionOfOthers: 0 }
    this.#observe(snapshot)
    const scope = { serviceId: snapshot.serviceId, workspaceId }
    const { revision = 0, layout } = this.#sync.saved(scope) ?? {}
    return { revision, layout, revisionOfOthers: this.#sync.revisionOfOthers(scope) }
  }

  /** Shows and stores what the user arranged. False when the page may not do so now. */
  update(layout: WorkbenchLayout): boolean {
    const { snapshot, workspaceId, writable } = this.page.read()
    if (!snapshot || !writable) return false
    this.#sync.submit({ serviceId: snapshot.serviceId, workspaceId }, layout, 'user')
    this.refresh()
    return true
  }

  /**
   * Carries a change of files over to the layouts of all workspaces, to be called before the page's own documents
   * follow. The shown workspace starts from what is on screen, unless the change is older than that or documents
   * of its stored layout are still to be opened.
   */
  transformDocuments(transform: LayoutTransform, start: 'shown' | 'stored' = 'shown'): void {
    const { snapshot, workspaceId: shownId, writable } = this.page.read()
    if (!snapshot) return
    this.#observe(snapshot)
    const storedIds = [...this.#records.values()].flatMap(view => (view ? [view.workspaceId] : []))
    for (const workspaceId of new Set([...storedIds, shownId])) {
      const scope = { serviceId: snapshot.serviceId, workspaceId }
      const isOnScreen = workspaceId === shownId && writable && start === 'shown'
      const layout = isOnScreen ? this.layout : (this.#sync.draft(scope) ?? this.#sync.saved(scope)?.layout)
      const transformed = layout && transform(layout)
      if (transformed && JSON.stringify(transformed) !== JSON.stringify(layout)) {
        this.#sync.submit(scope, transformed, 'user')
      }
    }
    this.refresh()
  }

  #observe(snapshot: ServiceSnapshot): void {
    if (snapshot === this.#observed) return
    this.#observed = snapshot
    const { serviceId, workbenchViewsJson } = snapshot
    const known = this.#records
    this.#records = new Map(
      workbenchViewsJson.map(text => [
        text,
        known.has(text) ? known.get(text) : readSharedWorkbenchView(text),
      ]),
    )
    for (const [text, stored] of this.#records) {
      if (stored) this.#sync.observe({ serviceId, workspaceId: stored.workspaceId }, stored)
      if (!stored?.layout && !known.has(text)) this.page.failed(new Error('Invalid shared workbench view.'))
    }
  }

  /** A record that cannot be read may hold somebody's layout, so only the user replaces it. */
  #isReadable(saved: StoredLayout | undefined): boolean {
    return saved ? saved.layout !== undefined : ![...this.#records.values()].includes(undefined)
  }

  #show(layout: WorkbenchLayout): void {
    const text = JSON.stringify(layout)
    if (text === this.#layoutText) return
    this.layout = layout
    this.#layoutText = text
    this.page.layoutChanged()
  }
}
