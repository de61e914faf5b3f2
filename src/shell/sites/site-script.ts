import { shareReads } from '../../domain/share-reads'
import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { FrameSetup, KeyboardLoan, PageUser } from '../page/frame-report'
import type { DocumentReport, SignedReport, SiteReport } from '../page/site-report'
import { createEvent } from '../subscription'
import { valuesOf } from '../window/evaluated-values'
import { frameSetupChanged, menuBarStrokes } from '../window/frame-scripts'
import { injectedScript } from '../window/injected-script'
import { readReport, reportWordAssignment } from '../window/report-word'
import { KeyboardPlace } from './keyboard-place'
import { ScriptWorld } from './script-world'

/** The world that the scripts have to themselves in each document. */
const WORLD = 'shell'

/**
 * Chromium tells a new document of the zoom only once it has heard that the document is there. By then the site's first
 * script may have measured its window. This call holds it up, because its answer comes after the zoom.
 */
const WAIT_FOR_ZOOM = 'if (self === top) URL.revokeObjectURL(URL.createObjectURL(new Blob()))'

export interface PageScript {
  source: string
  presets: Record<string, unknown>
  /** Runs in the site's own world, before the site does. */
  siteSource?: string
}

let pageScript: PageScript = { source: '', presets: {} }

/** The core's own script in every document of a site, beside ours. */
export function setPageScript(script: PageScript): void {
  pageScript = script
}

export interface SiteDocument {
  session: Session
  world: ScriptWorld
}

/** Reaches the core's script in the one document that has reported something. */
export type TellDocument = (name: string, value: unknown) => Promise<void>

type HearReport = (report: SiteReport, process: Target, isTop: boolean, tell: TellDocument) => void

/**
 * The scripts in all documents of a browser page. The Runtime domain stays off, because sites can notice it; so each
 * new document is entered by hand.
 */
export class SiteScript {
  readonly #page: Target
  readonly #report: HearReport
  readonly #documents = new Map<string, SiteDocument>()
  /** Those that have just come, once they can be reached. */
  readonly #arriving = new Set<Promise<ScriptWorld>>()
  /** Settle when a document that has just come has told of all that was done in it. */
  readonly #entering = new Set<Promise<void>>()
  /** What reaches the frames at present, and enters their next documents. The process that one has left may still answer. */
  readonly #frames = new Map<string, { session: Session; enter: () => Promise<void> }>()
  /** What gives the next documents their setup, by the session that reaches them. */
  readonly #nextSetups = new Map<Session, Promise<{ identifier: string }>>()
  /** A new document can be heard. Nothing comes from the earlier one any more. */
  readonly topEntered = createEvent()
  #taken: FrameSetup['taken'] = {}
  #zoom = 1
  #loan: KeyboardLoan | undefined
  #user: PageUser = 'user'
  readonly keyboard: KeyboardPlace

  /** Has to be made while the page still waits. */
  constructor(page: Target, report: HearReport) {
    this.#page = page
    this.#report = report
    // A document may go at any moment.
    this.keyboard = new KeyboardPlace(page.info.targetId, (frameId, expression) =>
      this.#documents.has(frameId) ? this.run(expression, frameId).catch(() => undefined) : Promise.resolve(),
    )
    page.ended(frameSetupChanged(() => this.#shareSetup()))
    this.watch(page)
  }

  /** The page itself, or a frame that runs in a process of its own. */
  watch(process: Target): void {
    const { session, info, ended } = process
    // No navigation is told of where a script's address or a style sheet puts another document in place of the first.
    session.on('Page.lifecycleEvent', ({ frameId, name }) => name === 'init' && this.#enter(session, frameId))
    session.on('Page.frameDetached', ({ frameId, reason }) => reason === 'remove' && this.#forget(frameId))
    session.on('Runtime.bindingCalled', ({ payload }) => {
      const signed = readReport<SignedReport>(payload)
      if (signed) this.#hear(signed.frame, signed.report, process)
    })
    session.send('Page.enable')
    session.send('Page.setLifecycleEventsEnabled', { enabled: true })
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName: WORLD,
      source: this.#source(),
      runImmediately: true,
    })
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      // Else a site that is called in the meantime could read the functions that are on their way.
      source: `'use strict';${injectedScript('site-wishes')}`,
      // A popup's first, empty document is in the hands of the site that opens it.
      runImmediately: true,
    })
    const { siteSource } = pageScript
    if (siteSource) session.send('Page.addScriptToEvaluateOnNewDocument', { source: siteSource })
    this.#setUpNext(session)
    // A frame of markup that stands in the page itself tells of no navigation.
    if (session !== this.#page.session) this.#enter(session, info.targetId)
    // Until another document comes, the frame answers nothing.
    if (process !== this.#page) session.on('Inspector.targetCrashed', () => this.#forget(info.targetId))
    ended(() => this.#nextSetups.delete(session))
  }

  /** A popup has its first document before anything can be said to it. */
  async enterPresent(): Promise<void> {
    const { session } = this.#page
    const { frameTree } = await session.send('Page.getFrameTree')
    for (const { frame } of [frameTree, ...(frameTree.childFrames ?? [])]) {
      const present = this.#frames.get(frame.id)?.session ?? session
      // Since then it may have got a process of its own.
      if (present === session) await this.#enter(session, frame.id)
    }
  }

  get isFocusInFrame(): boolean {
    const { focused } = this.keyboard
    return focused !== undefined && focused !== this.#page.info.targetId
  }

  /** What reaches the documents of a frame, as long as there is one. */
  sessionOf(frameId: string): Session | undefined {
    return this.#documents.get(frameId)?.session
  }

  /** The strokes that are taken before the site sees them, with their names. */
  take(strokes: FrameSetup['taken']): void {
    this.#taken = strokes
    this.#shareSetup()
  }

  takes(name: string): boolean {
    return Object.values(this.#taken).includes(name)
  }

  /** The zoom of the whole page, which no script can find out by itself. */
  setZoom(factor: number): void {
    this.#zoom = factor
    this.#shareSetup()
    this.tell('zoom', factor)
  }

  /** Whoever uses the page has also led to its next document. */
  setUser(user: PageUser): void {
    this.#user = user
    this.#shareSetup()
  }

  /** A document that comes during a loan holds its user's keys, too. Settles when the next one will know of it. */
  async setLoan(loan: KeyboardLoan | undefined): Promise<void> {
    this.#loan = loan
    this.keyboard.isLent = loan !== undefined
    this.#shareSetup()
    await Promise.allSettled(this.#nextSetups.values())
  }

  /** Ours in all documents, that of the page's own first. */
  get worlds(): readonly ScriptWorld[] {
    const isFrame = (frameId: string) => Number(frameId !== this.#page.info.targetId)
    return [...this.#documents]
      .sort(([one], [other]) => isFrame(one) - isFrame(other))
      .map(([, { world }]) => world)
  }

  /** Runs code in our world of one document, if not another the top one. */
  async run(expression: string, frameId = this.#page.info.targetId): Promise<unknown> {
    const answer = await this.#documents.get(frameId)?.world.run(expression)
    return answer?.result.value
  }

  /** Reaches the core's script in all documents. */
  tell(name: string, value: unknown): void {
    for (const document of this.#documents.values()) void tellDocument(document, name, value)
  }

  tellTop(name: string, value: unknown): Promise<void> {
    return tellDocument(this.#documents.get(this.#page.info.targetId), name, value)
  }

  /** In another document than the one that has the focus. */
  async untilInputHeard(): Promise<void> {
    const used = this.#documents.get(this.keyboard.usedBefore ?? '')
    await used?.world.run('0').catch(() => {})
  }

  /** The document that has the focus, as far as the site knows. It may be one that does not answer. */
  async typedInto(): Promise<SiteDocument | undefined> {
    const asked = [...this.#documents.values()].map(async document => {
      const { result } = await document.world.run('hasTypedFocus()')
      if (result.value !== true) throw new Error('The focus is elsewhere.')
      return document
    })
    return Promise.any(asked).catch(() => undefined)
  }

  /** The documents that have just come tell late of what was pressed in them. */
  untilEntered(): Promise<unknown> {
    return Promise.all(this.#entering)
  }

  #enter(session: Session, frameId: string): Promise<void> {
    // A site that is closed while it opens another one leaves its process waiting, and Chromium uses that again.
    session.send('Runtime.runIfWaitingForDebugger')
    let frame = this.#frames.get(frameId)
    if (frame?.session !== session) {
      // A site may open documents faster than they are entered, and only the last one counts.
      frame = { session, enter: shareReads(() => this.#reach(session, frameId)) }
      this.#frames.set(frameId, frame)
    }
    const entering = frame.enter().finally(() => this.#entering.delete(entering))
    this.#entering.add(entering)
    return entering
  }

  async #reach(session: Session, frameId: string): Promise<void> {
    const arriving = ScriptWorld.open(session, frameId, WORLD).finally(() => this.#arriving.delete(arriving))
    this.#arriving.add(arriving)
    try {
      const world = await arriving
      if (this.#frames.get(frameId)?.session !== session) return
      this.#documents.set(frameId, { session, world })
      if (frameId === this.#page.info.targetId) this.topEntered.emit()
      // Without the Runtime domain this reaches only worlds that are there already.
      session.send('Runtime.addBinding', { name: 'reportToShell', executionContextName: WORLD })
      // The first document began before there was a setup.
      await world.run(`${this.#setupAssignment()}, globalThis.beginReports?.(${JSON.stringify(frameId)})`)
    } catch {
      // The document has gone already; the next one comes with a notice of its own.
    }
  }

  /** A document that goes while it has the keyboard reports nothing any more. */
  #forget(frameId: string): void {
    this.#documents.delete(frameId)
    this.#frames.delete(frameId)
    if (this.keyboard.focused !== frameId) return
    this.#hear(frameId, { type: 'focus', on: false }, this.#page)
    this.#replaceGone()
  }

  /** The frames in a document that is replaced go without a word. */
  async #checkHolder(frameId: string): Promise<void> {
    const isThere = await this.run('true', frameId).catch(() => false)
    if (!isThere) this.#hear(frameId, { type: 'focus', on: false }, this.#page)
  }

  /** Chromium gives the keyboard of a frame that has gone to nobody, and the window's own shortcuts would be lost, too. */
  #replaceGone(): void {
    void this.run('window.focus()').catch(() => {})
  }

  #hear(frameId: string, report: DocumentReport, process: Target): void {
    if (report.type === 'field') {
      this.keyboard.hearField(frameId)
      return
    }
    if (report.type === 'focus') {
      // Its process may tell late.
      if (report.on && !this.#frames.has(frameId)) {
        this.#replaceGone()
        return
      }
      if (!report.on && !this.keyboard.isHolder(frameId)) return
      this.keyboard.hearFocus(frameId, report.on)
      const { focused } = this.keyboard
      if (!report.on && focused) {
        void this.#checkHolder(focused)
        return
      }
    }
    if (report.type === 'input') this.keyboard.hearInput(frameId, report.input)
    const document = this.#documents.get(frameId)
    this.#report(report, process, frameId === this.#page.info.targetId, (name, value) =>
      tellDocument(document, name, value),
    )
  }

  #shareSetup(): void {
    void this.runEverywhere(this.#setupAssignment())
    for (const session of this.#nextSetups.keys()) this.#setUpNext(session)
  }

  /** A document knows its keys from the start, so that none is lost that is pressed right after a load. */
  #setUpNext(session: Session): void {
    const earlier = this.#nextSetups.get(session)
    const source = `${this.#setupAssignment()}; ${this.#zoom === 1 ? '' : WAIT_FOR_ZOOM}`
    const added = session.send('Page.addScriptToEvaluateOnNewDocument', { worldName: WORLD, source })
    this.#nextSetups.set(session, added)
    earlier
      ?.then(script => session.send('Page.removeScriptToEvaluateOnNewDocument', script))
      // The session has ended.
      .catch(() => {})
  }

  /** Answers what the documents give that are still there. One that has just come may have held back the user's keys, too. */
  async runEverywhere(expression: string): Promise<unknown[]> {
    const present = this.worlds.map(world => world.run(expression))
    return valuesOf([
      ...present,
      ...[...this.#arriving].map(async arriving => (await arriving).run(expression)),
    ])
  }

  #setupAssignment(): string {
    const setup = { taken: this.#taken, menu: menuBarStrokes() }
    return `frameSetup = ${JSON.stringify(setup)}, siteZoom = ${this.#zoom}, pageUser = '${this.#user}',
      keyboardLoan = ${JSON.stringify(this.#loan)}`
  }

  #source(): string {
    return `if (!Object.hasOwn(globalThis, 'siteShell')) {
      ${this.#setupAssignment()};
      ${reportWordAssignment}
      globalThis.sitePresets = ${JSON.stringify(pageScript.presets)};
      ${injectedScript('site-script')}
      ${pageScript.source}
    }`
  }
}

async function tellDocument(document: SiteDocument | undefined, name: string, value: unknown): Promise<void> {
  const call = document?.world.call('function (name, value) { this.hearCore(name, value) }', [name, value])
  // It may go at any moment.
  await call?.catch(() => {})
}
