import { setTimeout as sleep } from 'node:timers/promises'
import { InTurn } from '../../domain/in-turn'
import type { LoginPopupModel } from '../../domain/passwords/login-messages'
import type { AppWindow } from '../app-window'
import type { Box } from '../box'
import type {
  BrowserPage,
  BrowserPageState,
  Load,
  PageEvent,
  SiteConnection,
  SiteGrant,
  SiteRight,
} from '../browser-page'
import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import { writeMail } from '../desktop'
import { chooseForSite } from '../front'
import { inTime } from '../in-time'
import { type KeyRule, namesByStroke } from '../keys'
import type { HeardCounts, KeyboardLoan } from '../page/frame-report'
import { type CoveringErrand, type Passage, passageOf, type SiteErrand } from '../page/site-gate'
import type {
  PointerPress,
  SiteActions,
  SiteCaller,
  SiteNotice,
  SitePlace,
  SiteStyle,
} from '../page/site-messages'
import type { SiteReport } from '../page/site-report'
import { createEvent, createHold, createPatientEvent } from '../subscription'
import { type ApplicationWindow, keyHeld, windowOf } from '../window/application-window'
import { admitDialog, keyDialogArrived, mayExpectedPrintCome } from './covering-dialogs'
import { DeveloperTools } from './developer-tools'
import { FileChoosers } from './file-chooser'
import { limitFrames } from './frame-limit'
import { PdfPrints } from './pdf-prints'
import { SecurityKeys } from './security-keys'
import { NOTHING } from './sent-key'
import { observeBrowserSite } from './site-connection'
import { SiteLoading } from './site-loading'
import { type PictureWish, takeGlimpse, takePicture } from './site-picture'
import { FRESH_MS, SitePresses } from './site-presses'
import { SiteProcesses } from './site-processes'
import { SiteRights } from './site-rights'
import { type SiteDocument, SiteScript, type TellDocument } from './site-script'
import { SiteSearch } from './site-search'

const REFUSAL_MS = 500
/** A script that takes longer never ends. It can be another page's of the same process. */
const LONGEST_SCRIPT_MS = 8000
const LEAVE_LIMIT_MS = 1000
/** For so long Chromium lets a page do something when it is closed. */
const CHROMIUM_WAITS_MS = 500
const MOST_LAST_SCRIPTS = 30
/** Whoever waits for a slow server still uses the page that is there. */
const ARRIVAL_LIMIT_MS = 1000
/** Chromium leaves such a popup empty. */
const LATER = 'new_background_tab'
/** A site may wish more than it gets. */
const MOST_WISHES = 20
const LATEST_WISH_MS = 1000
const NEXT_LOOK_MS = 5
/** As documents number them. */
const MOUSE_BUTTONS = ['left', 'middle', 'right', 'back', 'forward'] as const

/** A site has got the keyboard, has come into view, or shows a frame of another site. */
export const sitesChanged = createEvent<SitePage>()

/** Another document of a site has got the keyboard. */
export const focusMoved = createEvent<SitePage>()

/** Keys would not reach the site, even when its user presses something there. */
export const keysAdrift = createEvent<SitePage>()

/** The user has pressed a stroke in a site that is taken from it. */
export const strokeGiven = createEvent<GivenStroke>()

/** The same for one of the menu bar, which leads nowhere. */
export const menuStrokeGiven = createEvent<GivenStroke>()

export interface GivenStroke {
  readonly page: SitePage
  /** In milliseconds since 1970; 0 for one that was held back, and has been typed again. */
  readonly time: number
  readonly heard?: HeardCounts
  /** The user may have left the site for something else since. */
  obey(isLeft: boolean): void
}

/** The site that each window's user has turned to last. */
const turnedTo = new WeakMap<AppWindow, SitePage>()

let lastId = 0

/** One site in a browser pane: an element in the window's page, and the page of Chromium that it shows. */
export class SitePage implements BrowserPage {
  readonly id = ++lastId
  readonly window: AppWindow
  readonly partition: string
  /** What the window's page knows the element by. */
  key = ''
  readonly target: Target
  isShown = false
  /** Settles when the site may get its user's keyboard. */
  readyForKeys: Promise<unknown> = Promise.resolve()
  /** Comes with what settles when Chromium has let go of it, too. */
  readonly ended = createEvent<Promise<unknown>>()
  readonly keepPainting = createHold(painting => this.#style({ painting }))
  /** Until that is closed, it answers nothing. */
  readonly dialogOpened = createEvent()
  /** Its rights are others now, or another site has them. */
  readonly rightsChanged = createEvent()
  /** Its user may have turned to the site while that only believed to have the keyboard, and could not notice it. */
  readonly processes = new SiteProcesses({
    conceal: on => void this.runInDocuments(`concealFocusLoss(${on})`).catch(() => {}),
    read: async () => (await this.#script.run('document.hasFocus()').catch(() => false)) === true,
    follow: hasFocus => this.#follow(hasFocus),
  })
  readonly #events = createPatientEvent<PageEvent>()
  readonly #loading: SiteLoading
  readonly #script: SiteScript
  readonly #search = new SiteSearch(
    () => this.#script.worlds,
    (match, matches) => this.#tell({ type: 'found', match, matches }),
  )
  readonly #connection: () => SiteConnection | null
  readonly #rights = new SiteRights()
  readonly presses = new SitePresses()
  /** The user's answers to its sites. */
  readonly #answers = new Map<string, Promise<unknown>>()
  readonly fileChoosers = new FileChoosers(
    {
      mayAsk: process => this.mayCoverWindow('files', process),
      mayStillAsk: () => this.mayStillCoverWindow(),
      choose: (host, several) => chooseForSite(this.window, host, several),
    },
    this.ended.on,
  )
  readonly #limitFrames: (process: Target) => void
  readonly #pdfPrints = new PdfPrints(process => this.mayGoOnToPrint(process))
  readonly #securityKeys: SecurityKeys
  /** The window's page tells of them a moment later. */
  readonly #popupWishes: { url: string; process: Target; at: number }[] = []
  #lastOpener: Promise<unknown> = Promise.resolve()
  /** Settles when it is known where the site stands. */
  #placed: Promise<void> = Promise.resolve()
  #settlePlace = () => {}
  /** Settles when the document is there that is on its way, unless that takes long. */
  #arrived: Promise<unknown> = Promise.resolve()
  /** What is to replace the present document, until that has happened. Some loads bring none. */
  #next: Load | undefined
  /**
   * The addresses of frames that have asked something, past the calls by which only the whole page does so. They get no
   * answer but their end: another process can remove them at any moment, and Chromium would then end over the answer.
   */
  readonly askingFrames = new Set<string>()
  #isLent = false
  /** The document that is about to be replaced has the focus in one of its frames. */
  #leavesFrame = false
  #areKeysAdrift = false
  readonly #keyboardMoves = new InTurn()
  #documentHolds = 0
  /** The pages that have opened each other. They can share a process, where all stand still while one does. */
  readonly #family: Set<SitePage>
  readonly #own = { focused: false, devTools: false, dialog: false, zoom: 1, gone: false }
  #hasEnded = false
  /** Chromium leads it to its first address by itself, as a popup. */
  #isLed = false
  readonly #firstLoad: Promise<unknown>
  #card: string | null = null
  readonly #tools: DeveloperTools
  /** Settles when the window's page shows this one as it was last told to. */
  #styled: Promise<unknown> = Promise.resolve()

  /** Has to be made while the page still waits. */
  constructor(window: AppWindow, partition: string, target: Target, opener?: SitePage) {
    this.window = window
    this.#family = opener ? opener.#family : new Set()
    this.#family.add(this)
    this.partition = partition
    this.target = target
    this.#loading = new SiteLoading(
      target,
      partition,
      event => this.#tell(event),
      async () => (await this.#ask('hasAborted')) === true,
    )
    this.#firstLoad = new Promise<unknown>(resolve => {
      this.#loading.begun(resolve)
      target.ended(() => resolve(undefined))
    })
    this.#script = new SiteScript(target, (...heard) => this.#hear(...heard))
    this.#script.topEntered.on(() => {
      this.showCard(null)
      // The one before it tells nothing any more.
      this.#refuseInput(false)
    })
    this.#loading.begun(load => this.#leave(load))
    this.#loading.arrived(() => {
      this.#next = undefined
    })
    target.session.on('Page.frameNavigated', ({ frame }) => {
      // Chromium loses track of the focus when a frame that has it goes while the site is made to believe in it.
      if (frame.parentId || !this.#leavesFrame || !this.processes.emulatesFocus) return
      this.#areKeysAdrift = true
      keysAdrift.emit(this)
    })
    this.#connection = observeBrowserSite(target, this.#loading, this.processes.watchNetwork)
    this.#securityKeys = new SecurityKeys(target, () => this.mayStillCoverWindow())
    this.#limitFrames = limitFrames(
      target,
      () => this.state.url,
      frameId => void this.#script.run('holdToPace()', frameId).catch(() => {}),
    )
    this.#tools = new DeveloperTools(target.info.targetId, open => {
      this.#own.devTools = open
      this.#tell({ type: 'devTools', open })
    })
    this.watchFrame(target)
    this.presses.userChanged(user => this.#script.setUser(user))
    this.presses.byUser(() => void this.#pdfPrints.askAgain())
    this.presses.byUser(({ type, time }) => {
      if (type !== 'mouseDown') return
      turnedTo.set(window, this)
      this.#windowAround.followUser()
      void this.#ask('notePress', time)
    })
    target.session.send('Inspector.enable')
    target.session.on('Page.javascriptDialogOpening', ({ type, frameId, url }) => {
      // Before a page is left, any frame may ask, which Chromium answers itself.
      if (type === 'beforeunload' || frameId === target.info.targetId) return
      this.askingFrames.add(url)
      const session = this.sessionOf(frameId) ?? target.session
      session.send('Page.crash')
    })
    target.session.on('Inspector.targetCrashed', () => this.#tell({ type: 'gone', crashed: true }))
    // Only the window's page can tell whether the site has closed itself.
    target.ended(() => {
      this.#own.gone = true
    })
  }

  get state(): Readonly<BrowserPageState> {
    return { ...this.#loading.state, ...this.#own }
  }
  /** Of the present document, from its first moment on. */
  get shownUrl(): string {
    return this.#loading.present?.url ?? ''
  }
  get connection(): SiteConnection | null {
    return this.#connection()
  }
  get events() {
    return this.#events.on
  }
  get hasEnded(): boolean {
    return this.#hasEnded
  }

  /** The page itself, or a frame of it that runs in a process of its own. */
  watchFrame(target: Target): void {
    if (target !== this.target) this.#script.watch(target)
    this.processes.add(target)
    sitesChanged.emit(this)
    this.fileChoosers.watch(target)
    this.#pdfPrints.watch(target)
    this.#limitFrames(target)
    target.session.on('Page.frameStartedNavigating', ({ url }) => void this.followMailLink(url, target))
    const noteWish = (url: string) => {
      this.#popupWishes.push({ url, process: target, at: performance.now() })
      this.#popupWishes.splice(0, this.#popupWishes.length - MOST_WISHES)
    }
    target.session.on('Page.windowOpen', ({ url }) => noteWish(url))
    // A link can be pressed with a modifier, also by a script.
    target.session.on('Page.frameRequestedNavigation', ({ url, disposition }) => {
      if (disposition !== 'currentTab') noteWish(url)
    })
    // Without news of what it shows, the page would stand under a false address.
    target.session.onUnread(method => method.startsWith('Page.') && target.session.send('Page.crash'))
  }

  hasFrame(frameId: string): boolean {
    return this.sessionOf(frameId) !== undefined
  }

  sessionOf(frameId: string): Session | undefined {
    return frameId === this.target.info.targetId ? this.target.session : this.#script.sessionOf(frameId)
  }

  /** What has just wished to open a page, unless it has gone. They are answered in their order. */
  openerOf(url: string): Promise<Target | undefined> {
    // All wait at the same time: a frame that has ended can leave many that nothing tells of.
    const end = performance.now() + LATEST_WISH_MS
    const found = this.#lastOpener.then(() => this.#findOpener(url, end))
    this.#lastOpener = found
    return found
  }

  async #findOpener(url: string, end: number): Promise<Target | undefined> {
    const wishes = this.#popupWishes
    // A busy Chromium may tell of them only after the window's page.
    for (;;) {
      // Some come to nothing, as those of a frame that has ended.
      const index = wishes.findLastIndex(wish => (wish.url || 'about:blank') === url)
      if (index !== -1) return wishes.splice(index, 1)[0]!.process
      if (performance.now() > end) break
      await sleep(NEXT_LOOK_MS)
    }
    // The address may be written otherwise here.
    return wishes.findLast(({ at }) => performance.now() - at < 2 * LATEST_WISH_MS)?.process
  }

  /** Where the site stands in the window now. */
  async standing(): Promise<SitePlace> {
    const place = (await this.#ask('standing')) as SitePlace | undefined
    return place ?? { isShown: false, keyboard: 'elsewhere' }
  }

  /** Chromium tells of what a site wishes before a new document that is busy can tell of the press for it. */
  untilPressHeard(): Promise<unknown> {
    return inTime(this.#script.untilEntered(), ARRIVAL_LIMIT_MS)
  }

  /** Whether the site may do what it wants. What it has been pressed for is spent by that. */
  passageOf(errand: SiteErrand, place: SitePlace, process?: Target, heldMs = 0): Passage {
    return passageOf(errand, { ...place, press: this.presses.spend(errand, heldMs, process) })
  }

  /** A popup can wish something before it is shown or hidden, for which no press counts longer than this. */
  awaitPlace(): void {
    const settled = new Promise<void>(resolve => (this.#settlePlace = resolve))
    this.#placed = Promise.race([settled, sleep(FRESH_MS, undefined, { ref: false })])
  }

  async mayCoverWindow(errand: CoveringErrand, process = this.target, heldMs = 0): Promise<boolean> {
    await this.#placed
    // A page that waits to print tells of nothing.
    if (errand !== 'print') await this.untilPressHeard()
    // Meanwhile a document can tell of the press, which Chromium does not wait for.
    const place = await this.standing()
    const mayShow = this.passageOf(errand, place, process, heldMs) === 'front'
    const press = this.presses.last(process)
    return mayShow && admitDialog(this.window, errand, press, () => this.mayStillCoverWindow())
  }

  /** Whether what it has been let through for may still come: a site can hold that up until its user has turned elsewhere. */
  async mayStillCoverWindow(): Promise<boolean> {
    return passageOf('print', { ...(await this.standing()), press: 'fresh' }) === 'front'
  }

  /** Whether the site may open Chromium's print dialog, which is expected then. */
  async mayPrint(process = this.target, heldMs = 0): Promise<boolean> {
    await keyDialogArrived(this.window)
    return this.mayCoverWindow('print', process, heldMs)
  }

  /** The same where it may have been asked before: by a page that is prepared now, or for a PDF document and its viewer. */
  async mayGoOnToPrint(process = this.target, heldMs = 0): Promise<boolean> {
    return (await mayExpectedPrintCome(this.presses.last(process))) ?? this.mayPrint(process, heldMs)
  }

  /** On a Mac, Chromium itself starts the mail program. */
  async followMailLink(url: string, from: Target): Promise<void> {
    if (!/^mailto:/i.test(url) || process.platform === 'darwin') return
    // The user may have no such program.
    if (await this.mayCoverWindow('program', from)) await writeMail(url).catch(() => {})
  }

  /** A popup that only gives the user a file has nothing to show. */
  hasOnlyDownloaded(): void {
    if (this.#isLed && !this.#loading.hasArrived) this.hearNotice({ type: 'closed' })
  }

  /** From now on the core hears what happens. */
  begin(): void {
    this.#loading.begin()
  }

  /** A popup has its first document before anything can be asked of it. */
  async beginAsPopup(url: string, disposition: string): Promise<void> {
    this.#isLed = url !== 'about:blank' && disposition !== LATER
    try {
      await this.enterPresent()
    } catch {
      // It has been closed by now.
    }
  }

  /** For a page that was there before this object. */
  enterPresent(): Promise<void> {
    return this.#script.enterPresent()
  }

  place(box: Box): void {
    this.#style({ box })
  }

  follow(anchor: string): void {
    this.#style({ anchor })
  }

  show(on: boolean): void {
    this.isShown = on
    if (!on) this.#settlePlace()
    this.#style({ shown: on })
    sitesChanged.emit(this)
  }

  async focus(): Promise<void> {
    this.#settlePlace()
    turnedTo.set(this.window, this)
    // While one document replaces another, nobody gets the user's keys, and for some Chromium closes the window.
    await Promise.all([this.untilArrived(), this.readyForKeys])
    if (turnedTo.get(this.window) !== this) return
    await this.#ask('focus')
    // What the site asks gets the keyboard in its place, and the site cannot tell of that.
    if (this.#own.dialog) this.#tell({ type: 'focus' })
  }

  /** With the keyboard back, gives it to the frame that has had it last. */
  returnToFrame(): Promise<void> {
    return this.#script.keyboard.return()
  }

  /**
   * Moves the keyboard here, or back to where it was. Until the present document has had all that was typed before it was
   * back, none from a server replaces it. Those of service workers cannot be held up.
   */
  async moveKeyboard(to: 'site' | 'user'): Promise<void> {
    if (to === 'site') await this.untilArrived()
    await this.#keyboardMoves.run(async () => {
      if (to === 'site') {
        this.#holdDocument()
        const areKeysAdrift = this.#areKeysAdrift
        this.#areKeysAdrift = false
        await this.#ask('borrowKeyboard', areKeysAdrift)
      } else {
        await this.#ask('returnKeyboard')
        void this.#releaseDocument()
      }
    })
  }

  #holdDocument(): void {
    this.#documentHolds += 1
    this.target.session.send('Fetch.enable', {
      patterns: [{ resourceType: 'Document', requestStage: 'Response' }],
    })
  }

  async #releaseDocument(): Promise<void> {
    const holds = this.#documentHolds
    await this.#untilInputArrived()
    if (holds === this.#documentHolds) this.target.session.send('Fetch.disable')
  }

  /** Settles when the page has had all keys that were on their way there, or has gone. */
  async #untilInputArrived(): Promise<void> {
    const answer = this.target.session.send('Input.dispatchMouseEvent', NOTHING)
    await inTime(Promise.allSettled([answer]), ARRIVAL_LIMIT_MS)
  }

  /** Until this ends, the site does not notice that its user's keyboard is elsewhere. Settles when that reaches its frame. */
  keepFocus(): (isBack: boolean) => Promise<void> {
    const stop = this.processes.emulateFocus()
    this.#script.keyboard.leave()
    void this.runInDocuments('lendFocus(true)').catch(() => {})
    return async isBack => {
      // By then it knows that the keyboard is back.
      await this.#untilInputArrived()
      if (isBack) await inTime(this.returnToFrame(), ARRIVAL_LIMIT_MS)
      stop()
      void this.runInDocuments('lendFocus(false)').catch(() => {})
    }
  }

  /** What the keyboard is here for, until it has gone back. */
  async setLoan(loan: KeyboardLoan | undefined): Promise<void> {
    this.#isLent = loan !== undefined
    await this.#script.setLoan(loan)
  }

  /** Settles when no other document is about to replace the present one. Chromium gives nobody the keys of that moment. */
  untilArrived(): Promise<unknown> {
    return this.#arrived
  }

  /**
   * What documents answer, or nothing while another one is on its way: until that is there, Chromium keeps back what the
   * present ones are asked.
   */
  async unlessLeaving<Value>(answer: Promise<Value>): Promise<Value | undefined> {
    let stop = () => {}
    const left = new Promise<undefined>(resolve => {
      if (this.#next?.phase === 'begun') resolve(undefined)
      stop = this.#loading.begun(() => resolve(undefined))
    })
    return Promise.race([answer, left]).finally(stop)
  }

  #leave(load: Load): void {
    this.#next = load
    this.#leavesFrame = this.#script.isFocusInFrame
    let stop = () => {}
    const arrived = new Promise<void>(resolve => {
      stop = this.#loading.arrived(resolve)
    })
    this.#arrived = inTime(arrived, ARRIVAL_LIMIT_MS).finally(stop)
    if (this.#isLent) void this.moveKeyboard('user')
  }

  /** Takes its user's own keyboard away for a moment, unless they have turned elsewhere. */
  async withholdKeyboard(): Promise<boolean> {
    return (await this.#ask('withholdKeyboard')) === true
  }

  /** Gives it back, unless they have turned elsewhere. */
  async restoreKeyboard(): Promise<void> {
    if (await this.#ask('restoreKeyboard')) this.#follow(true)
  }

  /** Settles when the document that its user has turned from has told of all that they have done there. */
  async untilInputHeard(): Promise<void> {
    await this.#script.untilInputHeard()
  }

  /** Its user has pressed something here, wherever the keyboard was before. A busy site tells of that late. */
  async keepKeyboard(): Promise<void> {
    if (!(await this.#ask('keepKeyboard', this.presses.pressedAt))) return
    this.#follow(true)
    await this.returnToFrame()
  }

  /** The document that hears what is typed into the page. */
  typedInto(): Promise<SiteDocument | undefined> {
    return this.#script.typedInto()
  }

  /** Who in it is asking for an unencrypted address just now. */
  async callersOf(method: string, url: string): Promise<SiteCaller[]> {
    return ((await this.#ask('callersOf', method, url)) ?? []) as SiteCaller[]
  }

  /** Runs code in the shell's world of every document. */
  runInDocuments(expression: string): Promise<unknown[]> {
    return this.#script.runEverywhere(expression)
  }

  close(): void {
    if (this.#hasEnded) return
    const targetEnded = this.#own.gone || new Promise<void>(resolve => this.target.ended(resolve))
    this.#style({ shown: false })
    // It can take a while to end, and grab the keyboard as long as it is there.
    this.#refuseInput(true)
    this.end(Promise.all([this.#leaveDocument(targetEnded), targetEnded]))
  }

  /** Many sites keep what their user has typed only now. Without its element, Chromium would not tell them. */
  async #leaveDocument(ended: true | Promise<void>): Promise<void> {
    const { session } = this.target
    const refuse = () => session.send('Page.handleJavaScriptDialog', { accept: false }).catch(() => {})
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') return
      // It may ask for ever.
      session.send('Runtime.terminateExecution').catch(() => {})
      refuse()
    })
    if (this.#own.dialog) refuse()
    this.#family.delete(this)
    await this.#endEndlessScript()
    const begin = performance.now()
    session.send('Page.close').catch(() => {})
    await inTime(Promise.resolve(ended), LEAVE_LIMIT_MS)
    // What it still does then has no page any more that could end it.
    if (performance.now() - begin >= CHROMIUM_WAITS_MS)
      for (const site of this.#family)
        if (site.#domain === this.#domain) void site.#endEndlessScript(MOST_LAST_SCRIPTS)
    await this.#ask('close')
  }

  /** Pages of one can share a process. */
  get #domain(): string | undefined {
    return URL.parse(this.shownUrl)?.hostname.split('.').slice(-2).join('.')
  }

  /** A script that never ends would go on after its page, and hold up all others of the process. So does a question. */
  async #endEndlessScript(most = 1): Promise<void> {
    const { session } = this.target
    const isAsking = () => [...this.#family].some(site => site.#own.dialog)
    const answered = Promise.allSettled([session.send('Runtime.evaluate', { expression: '0' })])
    for (let count = 0; count < most && !isAsking(); count++) {
      // The next one may follow at once.
      if (await inTime(answered, count === 0 ? LONGEST_SCRIPT_MS : LEAVE_LIMIT_MS)) return
      if (!isAsking()) session.send('Runtime.terminateExecution').catch(() => {})
    }
  }

  async load(url: string): Promise<Load | undefined> {
    this.presses.lead(this.processes.pretendsFocus ? 'agent' : 'user')
    // Many sites measure their viewport only while they start, and Chromium's own first load would replace this one.
    await Promise.all([this.#styled, this.#isLed && this.#firstLoad])
    // Chromium would only scroll to the fragment.
    const isPresent = url.includes('#') && url === this.state.url && !this.state.failure
    const isReload = isPresent && !(await this.#isAnswerToForm())
    try {
      return await this.#loading.endOf(() => (isReload ? this.#beginReload() : this.#navigate(url)))
    } catch {
      // The page has gone.
      return undefined
    }
  }

  async #navigate(url: string): Promise<string | undefined> {
    // A quick server would answer before the start of the load has been heard of.
    const release = this.processes.watchNetwork()
    const stop = this.#loading.begun(release)
    const navigated = this.target.session.send('Page.navigate', { url, transitionType: 'typed' })
    const { loaderId } = await navigated.finally(() => {
      stop()
      release()
    })
    return loaderId
  }

  #beginReload(): Promise<string> {
    return new Promise(resolve => {
      const stop = this.#loading.begun(({ id }) => {
        stop()
        resolve(id)
      })
      void this.reload()
    })
  }

  async go(step: -1 | 1): Promise<void> {
    const { session } = this.target
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory')
    const entry = entries[currentIndex + step]
    if (entry) session.send('Page.navigateToHistoryEntry', { entryId: entry.id })
  }

  async reload(fresh = false): Promise<void> {
    if ((await this.#isAnswerToForm()) && !(await this.#ask('askToSendAgain'))) return
    const { session } = this.target
    if (fresh) {
      const release = this.processes.watchNetwork()
      await session.send('Network.setCacheDisabled', { cacheDisabled: true })
      const stop = session.on('Page.loadEventFired', () => {
        stop()
        session.send('Network.setCacheDisabled', { cacheDisabled: false })
        release()
      })
    }
    // Chromium's own command would reload the window around the page.
    void this.#ask('reload')
  }

  /** To load it anew sends the form once more. */
  async #isAnswerToForm(): Promise<boolean> {
    if (this.#loading.isRenamed) return false
    const method = await this.#ask('askedBy')
    return method === 'POST' || (method === '' && this.#loading.isAnswerToForm)
  }

  find(text: string, { backwards = false, next = false } = {}): void {
    this.#search.find(text, backwards, next)
  }

  setZoom(factor: number): void {
    if (factor === this.#own.zoom) return
    this.#own.zoom = factor
    this.#script.setZoom(factor)
    void this.#ask('zoom', factor)
  }

  showCard(picture: string | null): void {
    if (picture === this.#card) return
    this.#card = picture
    void this.#ask('card', picture)
  }

  showLogins(model: LoginPopupModel, box: Box): void {
    void this.#ask('showLogins', model, box)
  }

  showLoginError(text: string): void {
    void this.#ask('showLoginError', text)
  }

  hideLogins(): void {
    void this.#ask('hideLogins')
  }

  magnify(factor: number): void {
    this.target.session.send('Emulation.setPageScaleFactor', { pageScaleFactor: factor })
  }

  toggleDevTools(): Promise<boolean> {
    return this.#tools.toggle()
  }

  /** A page that is hidden in any other way, or whose window is minimised, never answers. */
  async picture(wish: PictureWish = {}): Promise<Uint8Array | null> {
    const stopPainting = this.keepPainting()
    try {
      return await takePicture(this.target.session, this.#own.zoom, wish)
    } catch {
      return null
    } finally {
      stopPainting()
    }
  }

  async glimpse(): Promise<Uint8Array | null> {
    return this.window.state.minimised ? null : takeGlimpse(this.target.session).catch(() => null)
  }

  rules({ keys, grants }: { keys?: KeyRule[]; grants?: SiteGrant[] }): void {
    if (keys) this.#script.take(namesByStroke(keys))
    if (!grants) return
    this.#rights.grant(grants)
    this.rightsChanged.emit()
  }

  originsWith(right: SiteRight): string[] {
    return this.#rights.originsWith(right)
  }

  tell(name: string, value: unknown): void {
    this.#script.tell(name, value)
  }

  tellTop(name: string, value: unknown): Promise<void> {
    return this.#script.tellTop(name, value)
  }

  /** What the window's page reports of the element. */
  hearNotice(notice: SiteNotice): void {
    if (notice.type === 'aborted') this.#loading.hearAborted(notice)
    else if (notice.type === 'login') this.#tell(notice)
    else if (notice.type === 'wish') {
      void this.#rights.answer(notice, isAllowed => this.#ask('decide', notice.number, isAllowed))
    } else if (notice.type === 'download') {
      void this.#mayDownload(notice.place).then(isAllowed => this.#ask('decide', notice.wish, isAllowed))
    } else if (notice.type === 'files') void this.#drop(notice)
    else if (notice.type === 'press') this.#press(notice.step, notice)
    else if (notice.type === 'let-go') void this.#letGo(notice)
    else if (notice.type === 'dialog') {
      this.#own.dialog = notice.on
      if (notice.on) this.dialogOpened.emit()
      this.#tell(notice)
    } else if (!this.#hasEnded) {
      this.#own.gone = true
      this.#tell({ type: 'gone', crashed: false })
      this.close()
    }
  }

  async #drop({ paths: files, x, y }: Extract<SiteNotice, { type: 'files' }>): Promise<void> {
    const data = { items: [], files, dragOperationsMask: 1 }
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await this.target.session.send('Input.dispatchDragEvent', { type, x, y, data })
  }

  async #letGo({ lostPress, ...press }: Extract<SiteNotice, { type: 'let-go' }>): Promise<void> {
    const held = await this.runInDocuments('isPointerHeld')
    if (held.includes(true)) this.#press('mouseReleased', press)
    else if (lostPress) this.#windowAround.press(lostPress.x, lostPress.y)
  }

  #press(type: 'mousePressed' | 'mouseReleased', { button, modifiers, x, y }: PointerPress): void {
    const press = { type, button: MOUSE_BUTTONS[button], modifiers, x, y, clickCount: 1 }
    this.target.session.send('Input.dispatchMouseEvent', press)
  }

  /** The user is asked only about what nobody has pressed for. */
  async #mayDownload(place: SitePlace): Promise<boolean> {
    await this.untilPressHeard()
    return this.passageOf('download', place) !== 'refused' || this.askOnce('askForDownloads')
  }

  /** Once the user has answered, the same site never asks again. */
  async askOnce(question: 'askForDownloads' | 'askForPrograms'): Promise<boolean> {
    const origin = URL.parse(this.state.url)?.origin ?? 'null'
    const key = `${question} ${origin}`
    const ask = async () => {
      await this.presses.typingPaused()
      return this.#ask(question, origin)
    }
    const asked = this.#answers.get(key) ?? ask()
    this.#answers.set(key, asked)
    const answer = await asked
    if (typeof answer !== 'boolean') this.#answers.delete(key)
    return answer === true
  }

  tellPopup(page: SitePage, url: string, disposition: string, passage: 'front' | 'behind'): void {
    this.#tell({ type: 'popup', page, url, inBackground: disposition === LATER || passage === 'behind' })
  }

  async clear(what: 'cache' | 'site-data'): Promise<void> {
    if (what === 'cache') await this.#ask('clearCache')
    // The element's own way spares service workers, and the pages and texts that they keep.
    else await this.target.session.send('Storage.clearDataForOrigin', { origin: '*', storageTypes: 'all' })
  }

  #hear(report: SiteReport, process: Target, isTop: boolean, tell: TellDocument): void {
    // What it does while it leaves is its own affair.
    if (this.#hasEnded) return
    switch (report.type) {
      case 'taken':
        strokeGiven.emit({
          ...this.#strokeTo(isLeft => this.#obey(report.name, isLeft)),
          heard: report.heard,
        })
        break
      case 'menu':
        menuStrokeGiven.emit(this.#strokeTo(isLeft => isLeft || this.#windowAround.hear(report)))
        break
      case 'focus':
        if (this.processes.pretendsFocus) break
        this.#follow(report.on)
        // Until it has its user's keyboard back, it moves that nowhere by itself.
        if (report.on && !this.processes.emulatesFocus) focusMoved.emit(this)
        break
      case 'input':
        this.presses.hear(report.input, process)
        break
      case 'title':
        this.#loading.state.title = report.title
        break
      case 'deaf':
        this.#refuseInput(report.on)
        break
      case 'errand':
        void this.#answer(report, process, isGranted => tell('shell-errand', { ...report, isGranted }))
        break
      case 'wants':
        this.#tell(report)
        break
      case 'script':
        this.#tell({ ...report, top: isTop, reply: value => tell(report.name, value) })
        break
      case 'held':
        keyHeld.emit({ window: this.window, site: this, report })
        break
      default:
        this.#windowAround.hear(report)
    }
  }

  /** Chromium acts by itself on keys that no document has heard, but not on those that it gives to none. */
  #refuseInput(ignore: boolean): void {
    this.target.session.send('Input.setIgnoreInputEvents', { ignore })
  }

  #strokeTo(obey: GivenStroke['obey']): GivenStroke {
    return { page: this, time: this.presses.actedAt, obey }
  }

  #obey(name: string, isLeft: boolean): void {
    if (this.#script.takes(name)) this.#tell({ type: 'key', name, isLeft })
  }

  async #answer(
    { errand, heldMs }: Extract<SiteReport, { type: 'errand' }>,
    process: Target,
    tell: (isGranted: boolean) => Promise<void>,
  ): Promise<void> {
    const isGranted = await (errand === 'print'
      ? this.mayGoOnToPrint(this.#pdfPrints.shownIn(process), heldMs)
      : this.mayCoverWindow(errand, process, heldMs))
    // The site may ask again and again.
    if (!isGranted) await sleep(REFUSAL_MS)
    if (isGranted && errand === 'security-key') await this.#securityKeys.letThrough(() => tell(true))
    else await tell(isGranted)
  }

  #follow(hasFocus: boolean): void {
    if (hasFocus === this.#own.focused) return
    this.#own.focused = hasFocus
    const holder = this.#windowAround.followSiteFocus(this, hasFocus)
    if (holder) void this.#windowAround.contents.ask('shell:site', holder, 'noteKeyboard').catch(() => {})
    if (!hasFocus) return
    sitesChanged.emit(this)
    this.#tell({ type: 'focus' })
  }

  get #windowAround(): ApplicationWindow {
    return windowOf(this.window)
  }

  #tell(event: PageEvent): void {
    if (this.#hasEnded) return
    this.#events.emit(event)
    if (event.type === 'moved' || (event.type === 'load' && event.load.phase === 'shown')) {
      this.presses.arrive()
      this.rightsChanged.emit()
    }
  }

  /** Its element has gone, or goes now. */
  end(released: Promise<unknown> = Promise.resolve()): void {
    if (this.#hasEnded) return
    this.#hasEnded = true
    this.#family.delete(this)
    this.#tools.close()
    this.#windowAround.followSiteFocus(this, false)
    this.ended.emit(released)
  }

  #style(style: SiteStyle): void {
    this.#styled = this.#ask('style', style)
  }

  /** Does nothing when the window's page, or the element in it, has gone. */
  async #ask<Action extends keyof SiteActions>(
    action: Action,
    ...values: Parameters<SiteActions[Action]>
  ): Promise<unknown> {
    return this.#windowAround.contents.ask('shell:site', this.key, action, ...values).catch(() => undefined)
  }
}
