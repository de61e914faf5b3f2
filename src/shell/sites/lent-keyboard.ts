import { setTimeout as sleep } from 'node:timers/promises'
import { NO_ANSWER } from '../../domain/browser-automation/browser-command'
import type { AppWindow } from '../app-window'
import { browserSession, type Target } from '../chromium/browser'
import { inTime } from '../in-time'
import type { HeardCounts, HeldKey, HeldReport, KeyboardLoan } from '../page/frame-report'
import type { PageInput } from '../page-tools'
import { createEvent } from '../subscription'
import { type ApplicationWindow, keyHeld, pointerMoved, windowOf } from '../window/application-window'
import { openSites } from './open-sites'
import { isStroke, NOTHING, typedAgain, typedAgainInSite } from './sent-key'
import {
  focusMoved,
  type GivenStroke,
  keysAdrift,
  menuStrokeGiven,
  type SitePage,
  sitesChanged,
  strokeGiven,
} from './site-page'

/** A key that nobody has, and that stands for nothing. Whoever holds it back has the keyboard. */
const PROBE = { type: 'keyUp', key: 'F24', code: 'F24', windowsVirtualKeyCode: 135 } as const
const PRESSES = 'Event.Latency.OS2.MOUSE_PRESSED'
const NEXT_TRY_MS = 5
const MOVE_LIMIT_MS = 5000
/** The user's keys must never wait for a site that does not answer. */
const SITE_LIMIT_MS = 1000
/** The window's own page is busy at times, and no key may overtake another then. */
const WINDOW_LIMIT_MS = 10_000
const LONGEST_LOAN_MS = 2000
/** Nobody goes to something else, presses it and types there in less time. */
const NEXT_PRESS_MS = 200
/** So long after the pointer was last heard of, a press may come: a busy page does not tell that it moves. */
const POINTER_RESTS_MS = 60_000
/** A page that is not busy, and Chromium with a press, need a few milliseconds. */
const BUSY_MS = 30
const COMPOSING_LIMIT_MS = 5000
const COMPOSING_PAUSE_MS = 50

interface Held extends HeldKey {
  /** Where it was typed while a site was kept from its user's keyboard; nothing in the window itself. */
  readonly site?: SitePage
  /** Whose document has held it; nothing for the window's own. */
  readonly holder?: object
  /** It was typed again, and came to something else. It does so once at most. */
  readonly hasStrayed?: boolean
}

const keyboards = new WeakMap<AppWindow, LentKeyboard>()

/**
 * Chromium gives keys to whatever has the keyboard, and a press takes it. So a page gets it for as long as it is used.
 * What the user types meanwhile is held back, and typed again where it belongs. The marker is input that does nothing:
 * the page answers it after every key that was on its way there.
 */
export async function withKeyboard(
  page: SitePage,
  loan: KeyboardLoan,
  use: () => Promise<void>,
  marker: PageInput,
): Promise<void> {
  await keyboardOf(page.window).lend(page, loan, use, marker)
}

/** From now on nothing gets what the user types after a press elsewhere, and no site after a stroke that leads there. */
export function guardKeyboards(): void {
  sitesChanged.on(page => {
    const keyboard = keyboardOf(page.window)
    keyboard.holdIn(page)
    void keyboard.guard()
  })
  strokeGiven.on(stroke => void keyboardOf(stroke.page.window).follow(stroke))
  menuStrokeGiven.on(stroke => void keyboardOf(stroke.page.window).obey(stroke))
  focusMoved.on(page => void keyboardOf(page.window).keepOrder(page))
  // To lend it the keyboard leads them there again. The page may have gone, or its user types, and the next loan does it.
  keysAdrift.on(page => {
    withKeyboard(page, 'press', async () => {}, ['Input.dispatchMouseEvent', NOTHING]).catch(() => {})
  })
}

function keyboardOf(window: AppWindow): LentKeyboard {
  const keyboard = keyboards.get(window) ?? new LentKeyboard(windowOf(window))
  keyboards.set(window, keyboard)
  return keyboard
}

/** Settles when keys reach the page, or a list that it has opened. */
export async function untilTypedInto(page: SitePage): Promise<void> {
  await keyboards.get(page.window)?.untilAt(page)
}

class LentKeyboard {
  /** It is no site. */
  readonly key = ''
  readonly isShown = false
  readonly #window: ApplicationWindow
  readonly #probed = createEvent<object | undefined>()
  /** How many turns are still to come. */
  #waiting = 0
  #isGuarded = false
  #pointerRestsAt = 0
  /** The window and the sites that the present loans have told to hold keys. */
  readonly #holding = new Set<object>()
  #held: Held[] = []
  /** What is on its way back to its place. */
  #typedAgain: Held[] = []
  /** The site that is kept from its user's keyboard. */
  #withheld: SitePage | undefined
  /** What strokes lead to that came before all that is held. */
  #strokes: GivenStroke[] = []
  readonly #heard: HeardCounts = {}
  /** Ends the wait for a site whose user types in the window itself. */
  #leaveSite = () => {}

  constructor(window: ApplicationWindow) {
    this.#window = window
    const stop = keyHeld.on(({ window, site, report }) => {
      if (window === this.#window) this.#hear(report, site)
    })
    const follow = () => {
      this.#pointerRestsAt = Date.now() + POINTER_RESTS_MS
      void this.guard()
    }
    const stopFollowing = pointerMoved.on(moved => moved === window && follow())
    // A press can bring it in front.
    window.changed(follow)
    window.closed(() => {
      stop()
      stopFollowing()
    })
  }

  /**
   * Settles when the page has been used. The user's keys may still be on their way back then, but after a press they get a
   * moment for that: the page may be busy for long with what it does at the end of one.
   */
  lend(page: SitePage, loan: KeyboardLoan, use: () => Promise<void>, marker: PageInput): Promise<void> {
    return new Promise((resolve, reject) => {
      const turn = this.#takeTurn(page, async () => {
        const used = this.#lendNow(page, loan, use)
        await used.catch(() => {})
        const heardOut = this.#hearOut(page, marker)
        const returned = () => (loan === 'press' ? inTime(turn, NEXT_PRESS_MS) : undefined)
        used.then(returned).then(() => resolve(), reject)
        await heardOut
        void page.setLoan(undefined)
      })
    })
  }

  /** The document that was given the stroke holds all that has come after it. */
  async follow(stroke: GivenStroke): Promise<void> {
    Object.assign(this.#heard, stroke.heard)
    this.#holding.add(stroke.page)
    this.#strokes.push(stroke)
    await this.#takeTurn(stroke.page, async () => void (await this.#runAround(holdingCode([]))))
  }

  /** A stroke can lead to a site that was hidden when the others were told to hold keys. */
  holdIn(page: SitePage): void {
    if (!page.isShown || this.#holding.size === 0 || this.#holding.has(page)) return
    // In a busy site, keys would overtake the word to hold them.
    page.readyForKeys = this.#runInPage(page, holdingCode([]))
  }

  /** A busy site tells of a stroke late. It would act on what its user has pressed since, and close that. */
  async obey({ page, time, obey }: GivenStroke): Promise<boolean> {
    const isLeft = Date.now() - time > NEXT_PRESS_MS && (await this.#isLeft(page, time))
    obey(isLeft)
    return isLeft
  }

  async #isLeft(page: SitePage, time: number): Promise<boolean> {
    await this.#untilPressesPass()
    // One that was held back has been typed again where its user was.
    if (time === 0) return (await this.#usersSite()) !== page
    return wasLeft(page, time, await this.#lastPress())
  }

  /**
   * A site may move the keyboard on to a frame while a busy document has still to tell of a stroke. What comes after that
   * is not the frame's. Whoever types elsewhere has left the site by a press, and does not wait for it.
   */
  async keepOrder(page: SitePage): Promise<void> {
    let isHeard = false
    const heard = page.untilInputHeard().then(() => (isHeard = true))
    if ((await inTime(heard, BUSY_MS)) || (await this.#usersSite()) !== page) return
    await this.#takeTurn(page, async () => {
      if (isHeard) return
      await this.#withhold(page, async () => {
        const left = new Promise<false>(resolve => {
          this.#leaveSite = () => resolve(false)
        })
        if (!(await inTime(Promise.race([heard, left]), WINDOW_LIMIT_MS)))
          this.#held = this.#held.filter(({ isForSite }) => !isForSite)
      })
    })
  }

  /**
   * Where something lies over a frame of another site, Chromium asks the page around that frame where the pointer is.
   * While that is busy, every press in the window waits, but no key does. So nothing gets what is typed then before it is
   * known what has been pressed.
   */
  async guard(): Promise<void> {
    if (this.#isGuarded) return
    this.#isGuarded = true
    try {
      for (let earlier = -1; ; await sleep(NEXT_PRESS_MS)) {
        const around = this.#processesAroundFrames()
        const isInSite = this.#sitesWithKeyboard().length > 0
        if (around.size === 0 || !(isInSite || Date.now() < this.#pointerRestsAt)) break
        const presses = await countPresses()
        const hasPressed = presses !== earlier
        earlier = presses
        // Whoever only types on beside a busy page must not wait for it.
        if (!(isInSite || hasPressed)) continue
        if (!((await isAnyBusy(around)) && (await this.#arePressesHeldUp()))) continue
        const page = await this.#usersSite()
        if (page) await this.#takeTurn(page, () => this.#withhold(page, () => this.#untilPressesPass()))
        else if (hasPressed) await this.#awaitPress()
      }
    } finally {
      this.#isGuarded = false
    }
  }

  /** What is typed in the window itself after a press that waits belongs to what has been pressed. */
  async #awaitPress(): Promise<void> {
    const sites = this.#shownSites()
    const [page] = sites
    if (!page) return
    await this.#takeTurn(page, async () => {
      await this.#runAround(holdingCode([]))
      await this.#untilPressesPass()
      await this.#hearSitesOut(sites)
    })
  }

  async #withhold(page: SitePage, untilOver: () => Promise<void>): Promise<void> {
    this.#withheld = page
    this.#holding.add(this.#window)
    await this.#window.runInFrames(holdingCode([]))
    // A press may give the keyboard back to the site, or to another one, before the keys that are held here.
    const code = `holdKeys([], ${Date.now()})`
    for (const site of this.#shownSites()) void this.#runInPage(site, code)
    if (!(await page.withholdKeyboard())) return
    await untilOver()
    await this.#runInPage(page, '0')
    await page.restoreKeyboard()
  }

  /** Those that Chromium may ask where the pointer is. */
  #processesAroundFrames(): Set<Target> {
    const processes = this.#shownSites().flatMap(site => [...site.processes.all])
    return new Set(processes.flatMap(({ parent }) => parent ?? []))
  }

  async #untilPressesPass(): Promise<void> {
    while (await this.#arePressesHeldUp());
  }

  /** Whether Chromium is late with what the user presses, and not the window's own page. */
  async #arePressesHeldUp(): Promise<boolean> {
    const sent = this.#window.target?.session.send('Input.dispatchMouseEvent', NOTHING)
    const passed = Promise.allSettled([sent])
    await this.#window.runInFrames('0')
    return !(await inTime(passed, BUSY_MS))
  }

  async #takeTurn(page: SitePage, use: () => Promise<void>): Promise<void> {
    this.#waiting += 1
    await this.#window.keyboardTurns.run(async () => {
      this.#waiting -= 1
      const stopFocus = this.#keepWindowFocused()
      const stopPresses = page.presses.byUser(({ type }) => type === 'mouseDown' && this.#keep(page))
      // The page may close meanwhile, and its user types on.
      await use().catch(() => {})
      await this.#giveBack(page)
      this.#withheld = undefined
      if (this.#waiting === 0) this.#endHolding()
      stopPresses()
      stopFocus()
    })
  }

  /** The user has pressed something in the site. A busy one tells of that when they may long have turned to another. */
  #keep(page: SitePage): void {
    const isLatest = this.#shownSites().every(({ presses }) => presses.pressedAt <= page.presses.pressedAt)
    if (isLatest) void page.keepKeyboard()
  }

  async #lendNow(page: SitePage, loan: KeyboardLoan, use: () => Promise<void>): Promise<void> {
    // The user's keys are not held for as long as that takes.
    const arrived = page.untilArrived()
    await arrived
    // What their user edits there would end when it is left.
    const keptSites = this.#sitesWithKeyboard().map(site => ({ site, end: site.keepFocus() }))
    try {
      await this.#holdKeys(page)
      // A busy page does not come to its next document either.
      await inTime(page.setLoan(loan), BUSY_MS)
      // One that has begun to come in the meantime may know of neither.
      if (page.untilArrived() !== arrived) {
        await page.untilArrived()
        await this.#runInPage(page, holdingCode([]))
      }
      await page.moveKeyboard('site')
      // A press would overtake the word of it in a busy frame, which then takes the focus for lost.
      if (loan === 'press') await this.#runInPage(page, '0')
      await use()
    } finally {
      await page.moveKeyboard('user')
      if (keptSites.length > 0) {
        const place = await this.#usersSite()
        // A busy site must not hold up its user's keys.
        await inTime(Promise.all(keptSites.map(({ site, end }) => end(site === place))), SITE_LIMIT_MS)
      }
    }
  }

  #hear({ document, count, key }: HeldReport, site: object | undefined): void {
    this.#heard[document] = count
    if (key.key === PROBE.key) this.#probed.emit(site)
    else if (key.time === 0) this.#takeBack(key)
    else if (!site || this.#holding.has(site)) {
      if (!this.#holding.has(this.#window)) void this.#bringBackAdrift()
      const place = key.isForSite ? this.#withheld : (site as SitePage | undefined)
      const held = { ...key, site: this.#withheld && place, holder: site }
      this.#held = inOrder(this.#held, [held])
      if (!site && !key.isForSite) this.#leaveSite()
    }
  }

  /** The window holds by itself what comes between it and a site, which may get the keyboard before the next key. */
  async #bringBackAdrift(): Promise<void> {
    void this.#runAround(holdingCode([]))
    await this.#window.contents.ask('shell:keyboard-arrived').catch(() => {})
    const page = (await this.#usersSite()) ?? this.#shownSites()[0]
    if (page) {
      await this.#takeTurn(page, async () => void (await this.#runAround(holdingCode([]))))
      return
    }
    // The site has gone, and nothing else is to get its keys later.
    this.#held = []
    this.#holding.delete(this.#window)
    await this.#window.runInFrames(`releaseKeys(${JSON.stringify(this.#heard)}, true)`)
  }

  /** It is still for what had the keyboard before. */
  #takeBack({ type, key }: HeldKey): void {
    const strayed = this.#typedAgain.find(typed => typed.type === type && typed.key === key)
    if (!strayed) return
    this.#typedAgain = this.#typedAgain.filter(typed => typed !== strayed)
    this.#held = inOrder(this.#held, [{ ...strayed, hasStrayed: true }])
  }

  /**
   * A page that hangs lets go when it goes on. Its user may have turned to anything by then, so what it has held is
   * typed nowhere.
   */
  #endHolding(): void {
    const code = `releaseKeys(${JSON.stringify(this.#heard)}, true)`
    for (const site of openSites) if (this.#holding.has(site)) void site.runInDocuments(code)
    this.#holding.clear()
  }

  /** The window's page is to notice nothing. */
  #keepWindowFocused(): () => void {
    if (!this.#window.state.focused) return () => {}
    this.#window.followSiteFocus(this, true)
    return () => this.#window.followSiteFocus(this, false)
  }

  /** A letter or word of several keys is left to its end, for none of them could be typed again. */
  async #holdKeys(page: SitePage): Promise<void> {
    for (const end = Date.now() + COMPOSING_LIMIT_MS; ; await sleep(COMPOSING_PAUSE_MS)) {
      const code = holdingCode([])
      const answers = await Promise.all([this.#runInPage(page, code), this.#runAround(code)])
      if (!answers.flat().includes(false)) return
      await this.#giveBack(page)
      if (Date.now() > end) throw new Error('The user is typing. Try again in a moment.')
    }
  }

  /** A list that the page has opened takes keys without a word to any document. */
  async untilAt(page: SitePage): Promise<void> {
    for (const end = Date.now() + MOVE_LIMIT_MS; Date.now() < end; await sleep(NEXT_TRY_MS)) {
      let place: object | undefined = page
      const stop = this.#probed.on(site => {
        place = site
      })
      const taken = page.target.session.send('Input.dispatchKeyEvent', PROBE)
      if (!(await inTime(taken, LONGEST_LOAN_MS))) throw new Error(NO_ANSWER)
      await this.#hearReports(page)
      stop()
      if (place === page) return
      // The user may have pressed something else.
      await page.moveKeyboard('site')
    }
    throw new Error(
      'The page cannot have the keyboard now. Ask the user to close what lies in front of it, and inspect before retrying.',
    )
  }

  /** Documents have told of what they have had before they answer. */
  async #hearReports(page: SitePage): Promise<void> {
    await Promise.all([this.#runInPage(page, '0'), this.#runAround('0')])
  }

  /** The keyboard has left the page, and what it has still to tell of comes before its answers. */
  async #hearOut(page: SitePage, [method, params]: PageInput): Promise<void> {
    const answers = [...page.processes.all].map(({ session }) =>
      session === page.target.session
        ? session.send(method as 'Input.dispatchMouseEvent', params as never)
        : session.send('Input.dispatchKeyEvent', PROBE),
    )
    await answerOf(page, Promise.allSettled(answers), SITE_LIMIT_MS)
    await this.#hearReports(page)
  }

  async #hearSitesOut(sites: readonly SitePage[]): Promise<void> {
    await Promise.all(sites.map(site => this.#hearOut(site, ['Input.dispatchMouseEvent', NOTHING])))
  }

  /** Somebody who types on and on holds up no agent: the next loan goes on from here. */
  async #giveBack(page: SitePage): Promise<void> {
    for (;;) {
      for (const stroke of this.#strokes.splice(0)) {
        const isLeft = await this.obey(stroke)
        await this.#window.contents.ask('shell:keyboard-arrived').catch(() => {})
        await this.#hearReports(page)
        if (isLeft) await this.#forgetKeysOf(stroke.page)
      }
      await this.#returnToLeftPlaces()
      // What comes after a stroke belongs to where that leads.
      const keys = this.#held.splice(0, this.#held.findIndex(isStroke) + 1 || this.#held.length)
      if (keys.length > 0) await this.#typeAgain(keys)
      else if (await this.#release(page)) return
      if (this.#waiting > 0) return
    }
  }

  /** What the user has typed there after a stroke was not meant for what they have pressed since. */
  async #forgetKeysOf(site: SitePage): Promise<void> {
    const latest = await this.#lastPress()
    this.#held = this.#held.filter(({ holder, time }) => holder !== site || time > latest)
  }

  /** What was typed in one place, such as a password, must not arrive, or run, where its user has pressed since then. */
  async #returnToLeftPlaces(): Promise<void> {
    if (this.#held.length === 0) return
    if (this.#held.some(({ site }) => site)) {
      await this.#untilPressesPass()
      await this.#hearSitesOut(this.#shownSites().filter(site => site !== this.#withheld))
    }
    const held = this.#held
    const times = held.map(({ time }) => time)
    const answer = await this.#window.contents.ask('shell:left-places', times).catch(() => [])
    const places = new Map((answer as (string | null)[]).map((place, index) => [held[index]!, place]))
    this.#held = this.#held.filter(key => typeof places.get(key) !== 'string')
    for (const place of new Set(places.values())) {
      const keys = held.filter(key => places.get(key) === place)
      const site = this.#shownSites().find(({ key }) => key === place)
      if (site) void this.#typeLate(site, keys)
      else if (place === '')
        await this.#window.contents.ask('shell:type-late', keys.map(withoutPlace)).catch(() => {})
    }
  }

  /** When the user has pressed something in the window last, in milliseconds since 1970. */
  async #lastPress(): Promise<number> {
    const pressedAt = Number(await this.#window.contents.ask('shell:last-press').catch(() => 0))
    return Math.max(pressedAt, ...this.#shownSites().map(({ presses }) => presses.pressedAt))
  }

  /** A busy site would lose them, and hold up what its user types elsewhere. */
  async #typeLate(site: SitePage, keys: readonly HeldKey[]): Promise<void> {
    await site.runInDocuments('0')
    // Hidden, it gets no keys, and they must not come when its user turns to it again.
    if (!site.isShown) return
    const type = async () => {
      await this.untilAt(site)
      await site.returnToFrame()
      await this.#runInPage(site, holdingCode(namesOf(keys)))
      await this.#press(site, keys, SITE_LIMIT_MS)
    }
    await this.lend(site, 'press', type, ['Input.dispatchMouseEvent', NOTHING]).catch(() => {})
  }

  /**
   * What is typed in the meantime is held, and comes after these. Only the place that they belong to lets them through:
   * their user may press elsewhere at any moment.
   */
  async #typeAgain(keys: readonly Held[]): Promise<void> {
    const place = await this.#usersSite()
    await this.#runAround(holdingCode([]))
    const code = holdingCode(namesOf(keys))
    await (place ? this.#runInPage(place, code) : this.#window.runInFrames(code))
    // A busy site answers so late that its user may have turned elsewhere.
    if ((await this.#usersSite()) !== place) {
      this.#held = inOrder(keys, this.#held)
      return
    }
    const times = keys.filter(({ type }) => type === 'keydown').map(({ time }) => time)
    if (!place) await this.#window.contents.ask('shell:typing-again', times).catch(() => {})
    const limitMs = this.#sitesWithKeyboard().length > 0 ? SITE_LIMIT_MS : WINDOW_LIMIT_MS
    this.#typedAgain = keys.filter(({ hasStrayed }) => !hasStrayed)
    await this.#press(place, keys, limitMs)
    await this.#runAround('0')
    this.#typedAgain = []
  }

  /** A busy site may ask something before it has had them, and what its user answers must not wait for that. */
  async #press(site: SitePage | undefined, keys: readonly HeldKey[], limitMs: number): Promise<void> {
    const events = keys.map(site ? typedAgainInSite : typedAgain)
    const pressed = Promise.allSettled(events.map(key => this.#window.pressKey(key)))
    await (site ? answerOf(site, pressed, limitMs) : inTime(pressed, limitMs))
  }

  /** What has the user's keyboard comes last, for no key may overtake one that was held in the page. */
  async #release(page: SitePage): Promise<boolean> {
    const code = `releaseKeys(${JSON.stringify(this.#heard)})`
    if ((await this.#runInPage(page, code)).includes(false)) return false
    return !(await this.#runAround(code)).includes(false)
  }

  async #runInPage(page: SitePage, code: string): Promise<unknown[]> {
    this.#holding.add(page)
    const answers = page.unlessLeaving(page.runInDocuments(code))
    return (await answerOf(page, answers, SITE_LIMIT_MS)) ?? []
  }

  /** Runs code wherever else the user's keyboard can be, or get to by a press. */
  async #runAround(code: string): Promise<unknown[]> {
    this.#holding.add(this.#window)
    const runIn = async (site: SitePage) => {
      const answers = this.#runInPage(site, code)
      return site.state.focused ? answers : ((await inTime(answers, BUSY_MS)) ?? [])
    }
    const answers = await Promise.all([this.#window.runInFrames(code), ...this.#shownSites().map(runIn)])
    return answers.flat()
  }

  /** A busy site still believes to have the keyboard when its user has long turned to something else. */
  async #usersSite(): Promise<SitePage | undefined> {
    const key = await this.#window.contents.ask('shell:users-frame').catch(() => undefined)
    return this.#shownSites().find(site => site.key === key)
  }

  #shownSites(): SitePage[] {
    return [...openSites].filter(({ window, isShown }) => window === this.#window && isShown)
  }

  #sitesWithKeyboard(): SitePage[] {
    return [...openSites].filter(site => site.window === this.#window && site.state.focused)
  }
}

/** Whether the user has pressed something else since this time. */
function wasLeft({ presses }: SitePage, time: number, lastPress: number): boolean {
  return presses.pressedAt !== lastPress && time < lastPress
}

/** Chromium counts what the user presses before it looks for what stands there. */
async function countPresses(): Promise<number> {
  const browser = await browserSession()
  // Before the first press there is no count.
  const counted = await browser.send('Browser.getHistogram', { name: PRESSES }).catch(() => undefined)
  return counted?.histogram.count ?? 0
}

/** Input would make Chromium draw, and this does not. */
async function isAnyBusy(processes: ReadonlySet<Target>): Promise<boolean> {
  const answers = [...processes].map(({ session }) => session.send('Runtime.evaluate', { expression: '0' }))
  return !(await inTime(Promise.allSettled(answers), BUSY_MS))
}

/** Settles when the page has had the input, or has opened a dialog. */
export async function untilSent(page: SitePage, sent: Promise<unknown>): Promise<void> {
  const wasSent = await answerOf(
    page,
    sent.then(() => true),
    LONGEST_LOAN_MS,
  )
  if (!wasSent && !page.state.dialog) throw new Error(NO_ANSWER)
}

/** Nothing from a page that takes too long, or shows a dialog: it answers only after that, and its user needs the keyboard. */
async function answerOf<Value>(
  page: SitePage,
  answer: Promise<Value>,
  limitMs: number,
): Promise<Value | undefined> {
  let stop = () => {}
  const dialog = new Promise<undefined>(resolve => {
    if (page.state.dialog) resolve(undefined)
    stop = page.dialogOpened.on(() => resolve(undefined))
  })
  return inTime(Promise.race([answer, dialog]), limitMs).finally(stop)
}

/** Documents tell of them in their own time. */
function inOrder(earlier: readonly Held[], later: readonly Held[]): Held[] {
  return [...earlier, ...later].toSorted((one, other) => one.time - other.time)
}

function withoutPlace({ site, holder, hasStrayed, ...key }: Held): HeldKey {
  return key
}

function namesOf(keys: readonly HeldKey[]): string[] {
  return keys.map(({ type, key }) => `${type} ${key}`)
}

function holdingCode(keys: readonly string[]): string {
  return `holdKeys(${JSON.stringify(keys)})`
}
