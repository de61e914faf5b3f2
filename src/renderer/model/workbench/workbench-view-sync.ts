import type { WorkbenchLayout } from '../../../domain/workbench/layout'
import {
  readSharedWorkbenchView,
  type SharedWorkbenchView,
  type StoredLayout,
} from '../../../domain/workbench/shared-view'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'

/** Whose layout it is: that of a workspace, or of the temporary tabs, on one service. */
interface WorkbenchScope {
  serviceId: string
  workspaceId: string | null
}

export interface WorkbenchService {
  saveWorkbenchView(
    serviceId: string,
    view: SharedWorkbenchView,
    expectedRevision: number,
  ): Promise<ServiceSnapshot>
  refreshSnapshot(): Promise<ServiceSnapshot>
}

/** A layout that the user made replaces what another client stored meanwhile, a derived one gives way to it. */
type LayoutOrigin = 'user' | 'derived'

interface Draft {
  layout: WorkbenchLayout
  origin: LayoutOrigin
  /** False only when the save has failed. */
  sending: boolean
  /** The text that was sent last. */
  sentJson?: string
}

/** Stores layouts on the service: for each scope one at a time, and always the newest. */
export class WorkbenchViewSync {
  readonly #saved = new Map<string, StoredLayout>()
  readonly #revisionsOfOthers = new Map<string, number>()
  readonly #drafts = new Map<string, Draft>()

  constructor(
    private readonly service: WorkbenchService,
    private readonly changed: () => void,
    private readonly failed: (failure: unknown) => void,
  ) {}

  /** The newest layout known to be stored. */
  saved(scope: WorkbenchScope): StoredLayout | undefined {
    return this.#saved.get(keyOf(scope))
  }

  revisionOfOthers(scope: WorkbenchScope): number {
    return this.#revisionsOfOthers.get(keyOf(scope)) ?? 0
  }

  /** The layout that waits to be stored. */
  draft(scope: WorkbenchScope): WorkbenchLayout | undefined {
    return this.#drafts.get(keyOf(scope))?.layout
  }

  /** Takes note of a layout that a snapshot brought. */
  observe(scope: WorkbenchScope, stored: StoredLayout): void {
    if (stored.revision <= (this.saved(scope)?.revision ?? 0)) return
    this.#saved.set(keyOf(scope), stored)
    // A snapshot can bring the page's own layout before the answer to its save does.
    const sentJson = this.#drafts.get(keyOf(scope))?.sentJson
    if (!sentJson || sentJson !== JSON.stringify(stored.layout)) {
      this.#revisionsOfOthers.set(keyOf(scope), stored.revision)
    }
    // What could not be saved in its time does not replace what was stored later.
    if (!this.#drafts.get(keyOf(scope))?.sending) this.#drafts.delete(keyOf(scope))
  }

  submit(scope: WorkbenchScope, layout: WorkbenchLayout, origin: LayoutOrigin): void {
    const draft = this.#drafts.get(keyOf(scope)) ?? { layout, origin, sending: false }
    draft.layout = layout
    if (origin === 'user') draft.origin = 'user'
    this.#drafts.set(keyOf(scope), draft)
    if (!draft.sending) void this.#send(scope, draft)
  }

  /** Tries a failed save once more. */
  retry(scope: WorkbenchScope): void {
    const draft = this.#drafts.get(keyOf(scope))
    if (draft && !draft.sending) void this.#send(scope, draft)
  }

  async #send(scope: WorkbenchScope, draft: Draft): Promise<void> {
    draft.sending = true
    while (draft.sending) {
      const { layout } = draft
      draft.sentJson = JSON.stringify(layout)
      const outcome = await this.#save(scope, layout)
      if (draft.layout !== layout) continue
      if (outcome === 'failed') draft.sending = false
      if (outcome === 'saved' || (outcome === 'overtaken' && draft.origin === 'derived')) {
        this.#drafts.delete(keyOf(scope))
        break
      }
    }
    this.changed()
  }

  async #save(
    scope: WorkbenchScope,
    layout: WorkbenchLayout,
  ): Promise<'saved' | 'overtaken' | 'outdated' | 'failed'> {
    const { serviceId, workspaceId } = scope
    const revision = this.saved(scope)?.revision ?? 0
    try {
      const view = { workspaceId, revision, layoutJson: JSON.stringify(layout) }
      const stored = findStored(await this.service.saveWorkbenchView(serviceId, view, revision), scope)
      if (!stored) throw new Error('Workbench save was not acknowledged by the connected service.')
      this.observe(scope, stored)
      return 'saved'
    } catch (failure) {
      const snapshot = await this.service.refreshSnapshot().catch(() => undefined)
      const newest = snapshot && findStored(snapshot, scope)
      if (newest && newest.revision > revision) {
        this.observe(scope, newest)
        return 'overtaken'
      }
      // A service that ended by force, or on a full disk, begins anew with what it had written by then.
      if (snapshot?.serviceId === serviceId && (newest?.revision ?? 0) < revision) {
        this.#saved.delete(keyOf(scope))
        if (newest) this.#saved.set(keyOf(scope), newest)
        return 'outdated'
      }
      this.failed(failure)
      return 'failed'
    }
  }
}

function findStored(snapshot: ServiceSnapshot, scope: WorkbenchScope): StoredLayout | undefined {
  if (snapshot.serviceId !== scope.serviceId) return undefined
  return snapshot.workbenchViewsJson
    .map(readSharedWorkbenchView)
    .find(view => view?.workspaceId === scope.workspaceId)
}

function keyOf({ serviceId, workspaceId }: WorkbenchScope): string {
  return `${serviceId}\0${workspaceId ?? ''}`
}
