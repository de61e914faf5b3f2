/*
 * Runs one or two `SharedWorkbench` instances against a fake service to check which layout ends up
 * stored when saves collide, fail or get lost. A `Page` stands for one window: it feeds its
 * snapshot and open paths to its workbench and passes saves on to `Service`. An accepted save
 * raises the revision and makes all pages fetch a new snapshot. Answers come after a timer turn,
 * so a test must await `settled` before it relies on what is stored.
 */
import { expect, test } from 'vitest'
import { moveWorkbenchItem, type WorkbenchItem, type WorkbenchLayout } from '../../../domain/workbench/layout'
import type { SharedWorkbenchView } from '../../../domain/workbench/shared-view'
import { tree, writtenGroups } from '../../../domain/workbench/testing/tree-notation'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { SharedWorkbench, type WorkbenchPage } from './shared-workbench'

test('what the user arranged replaces an automatic layout saved a moment earlier', async () => {
  const service = new Service()
  const [first, second] = [new Page(service, ['a', 'b']), new Page(service, ['b', 'a'])]
  await service.settled()
  first.open('c')
  // Both saves expect the same revision. That of `first` is answered first, so that of `second` is
  // refused as stale. By then `dock` has turned the waiting draft into one of the user, which is
  // sent again on top of the new revision.
  second.open('c')
  second.dock('a')
  await service.settled()
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(P|a)', 'document:b': 'b', 'document:c': 'c' })
  expect(first.workbench.layout).toEqual(second.workbench.layout)
})

test('changes of focus cost no request', async () => {
  const service = new Service()
  const page = new Page(service, [])
  await service.settled()
  const { requestCount } = service
  // `read` builds a new list of items on each call; `refresh` compares it as text, finds all
  // inputs unchanged and returns early.
  for (let change = 0; change < 100; change++) page.workbench.refresh()
  await service.settled()
  expect(service.requestCount).toBe(requestCount)
})

test('nothing is stored by itself while session tabs follow a move', async () => {
  const service = new Service()
  const page = new Page(service, ['a'])
  await service.settled()
  const { revision } = service.view!
  page.moveInProgress = true
  page.open('b')
  await service.settled()
  expect(service.view!.revision).toBe(revision)
  // An edit by the user does not wait for the move to end: `update` asks only for a snapshot and a
  // writable page.
  page.dock('a')
  await service.settled()
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(P|a)', 'document:b': 'b' })
})

test('of several edits during a save only the last is sent', async () => {
  const service = new Service()
  const page = new Page(service, ['a', 'b', 'c'])
  await service.settled()
  const { revision } = service.view!
  for (const path of ['a', 'b', 'c']) page.dock(path)
  await service.settled()
  // The first edit is sent at once. The other two only replace the layout of the same draft, so
  // one more save carries all three: two saves, two revisions.
  expect(service.view!.revision).toBe(revision + 2)
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(B(C(P|c)|b)|a)' })
})

test('a record that holds no layout is reported once and replaced only by the user', async () => {
  const service = new Service()
  service.view = { workspaceId: null, revision: 7, layoutJson: '{"groups": 1}' }
  const page = new Page(service, ['a'])
  await service.settled()
  page.open('b')
  // Brings a new snapshot object with the same record text. Records are remembered by text, so no
  // second failure is reported.
  await page.refreshSnapshot()
  await service.settled()
  expect(Object.keys(writtenGroups(page.workbench.layout))).toEqual(['session:t', 'document:a', 'document:b'])
  expect(page.failures).toEqual(['Error: Invalid shared workbench view.'])
  expect(service.view.revision).toBe(7)

  page.dock('a')
  await service.settled()
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(P|a)', 'document:b': 'b' })
})

test('an edit that could not be saved stays on screen and is sent when the page may save again', async () => {
  const service = new Service()
  const page = new Page(service, ['a'])
  await service.settled()
  service.isReachable = false
  page.dock('a')
  await service.settled()
  expect(page.failures).toEqual(['Error: The service is gone.'])
  expect(writtenGroups(page.workbench.layout)).toEqual({ 'session:t': 'A(P|a)' })

  // A failed draft is sent again when the page turns from not writable to writable, so the flag
  // has to go down first.
  page.setWritable(false)
  service.isReachable = true
  page.setWritable(true)
  await service.settled()
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(P|a)' })
})

test('a service that has lost the last layouts in a crash gets the next one', async () => {
  const service = new Service()
  const page = new Page(service, ['a', 'b'])
  await service.settled()
  const written = service.view
  // The service falls back to an older layout, then to none. If `written` has revision 1, the save
  // of b expects 2, is refused, takes revision 1 as the known state and is sent once more.
  for (const lost of [written, undefined]) {
    page.dock('a')
    await service.settled()
    service.view = lost
    page.dock('b')
    await service.settled()
    expect(service.storedGroups()).toEqual(writtenGroups(page.workbench.layout))
  }
  expect(page.failures).toEqual([])
})

test('a moved file keeps its place while the documents are still to be opened', async () => {
  const service = new Service()
  const page = new Page(service, ['a', 'b'])
  await service.settled()
  page.dock('a')
  await service.settled()

  page.closeAll()
  // The page is not writable here, so the change starts from the stored layout and not from the
  // one on screen, which was worked out with no document open.
  page.workbench.transformDocuments(renamed('a', 'z'))
  await service.settled()
  expect(service.storedGroups()).toEqual({ 'session:t': 'A(P|z)', 'document:b': 'b' })
})

/**
 * The quotes in the pattern make it match whole strings only: "a" becomes "z", while the split "A"
 * and a group id such as "document:a" stay.
 */
function renamed(from: string, to: string) {
  return (layout: WorkbenchLayout): WorkbenchLayout =>
    JSON.parse(JSON.stringify(layout).replaceAll(`"${from}"`, `"${to}"`))
}

/** One session tab with the pane P, and a layout that is saved only by who knows the stored revision. */
class Service {
  isReachable = true
  requestCount = 0
  view: SharedWorkbenchView | undefined
  readonly pages: Page[] = []
  #openRequests = 0

  async snapshot(): Promise<ServiceSnapshot> {
    return this.#answer(() => this.#snapshot())
  }

  async save({ workspaceId, layoutJson }: SharedWorkbenchView, expectedRevision: number) {
    return this.#answer(() => {
      const revision = this.view?.revision ?? 0
      if (revision !== expectedRevision) throw new Error('The revision is stale.')
      this.view = { workspaceId, revision: revision + 1, layoutJson }
      for (const page of this.pages) void page.refreshSnapshot().catch(() => {})
      return this.#snapshot()
    })
  }

  storedGroups(): Record<string, string> {
    return writtenGroups(JSON.parse(this.view!.layoutJson))
  }

  async settled(): Promise<void> {
    // Waits a turn even when nothing is open. Promise callbacks run before the next timer, so a
    // request sent in reaction to an answer is counted before the loop ends.
    do await new Promise(resolve => setTimeout(resolve))
    while (this.#openRequests > 0)
  }

  async #answer<Reply>(reply: () => Reply): Promise<Reply> {
    this.requestCount++
    this.#openRequests++
    await new Promise(resolve => setTimeout(resolve))
    // Counted down before a possible throw, or `settled` would never end after a refused request.
    // `reply` runs only after the delay, so a save is judged by the revision stored at that time.
    this.#openRequests--
    if (!this.isReachable) throw new Error('The service is gone.')
    return reply()
  }

  #snapshot(): ServiceSnapshot {
    const tab = { id: 't', root: tree('P'), panes: [{ id: 'P' }] }
    const workbenchViewsJson = this.view ? [JSON.stringify(this.view)] : []
    return {
      serviceId: 's',
      workspaces: [],
      temporaryTabs: [tab],
      workbenchViewsJson,
    } as unknown as ServiceSnapshot
  }
}

/** A window that shows the service's temporary tabs. */
class Page implements WorkbenchPage {
  moveInProgress = false
  readonly failures: string[] = []
  readonly workbench = new SharedWorkbench(this)
  #snapshot: ServiceSnapshot | null = null
  #writable = true

  constructor(
    private readonly service: Service,
    private paths: string[],
  ) {
    service.pages.push(this)
    void this.refreshSnapshot()
  }

  read() {
    const auxiliaryItems = this.paths.map((path): WorkbenchItem => ({ kind: 'document', id: path, path }))
    return {
      snapshot: this.#snapshot,
      workspaceId: null,
      auxiliaryItems,
      writable: this.#writable,
      moveInProgress: this.moveInProgress,
    }
  }

  async refreshSnapshot(): Promise<ServiceSnapshot> {
    this.#snapshot = await this.service.snapshot()
    this.workbench.refresh()
    return this.#snapshot
  }

  saveWorkbenchView(
    _: string,
    view: SharedWorkbenchView,
    expectedRevision: number,
  ): Promise<ServiceSnapshot> {
    return this.service.save(view, expectedRevision)
  }

  layoutChanged(): void {}

  failed(failure: unknown): void {
    this.failures.push(String(failure))
  }

  setWritable(writable: boolean): void {
    this.#writable = writable
    this.workbench.refresh()
  }

  open(path: string): void {
    this.paths = [...this.paths, path]
    this.workbench.refresh()
  }

  /** As after a reload: until the stored layout's documents are open again, it must not be replaced. */
  closeAll(): void {
    // Emptied without a refresh: one that ran while the page is still writable could store a
    // layout worked out without the documents.
    this.paths = []
    this.setWritable(false)
  }

  /** Puts a document to the right of the terminal. */
  dock(path: string): void {
    // Read anew on each call, so that docks in a row build on each other: a, then b gives
    // A(B(P|b)|a).
    const { layout } = this.workbench
    this.workbench.update(
      moveWorkbenchItem(layout, `document:${path}`, 'session:t', 'P', 'RIGHT', path.toUpperCase()),
    )
  }
}
