import { setTimeout as sleep } from 'node:timers/promises'
import { InTurn } from '../../domain/in-turn'
import type { AppWindow } from '../app-window'
import { inTime } from '../in-time'
import type { HeldKey, HeldReport } from '../page/frame-report'
import type { PageInput } from '../page-tools'
import { createEvent } from '../subscription'
import { type ApplicationWindow, keyHeld, windowOf } from '../window/application-window'
import { freezeKeyboard } from './frozen-keyboard'
import { openSites } from './open-sites'
import type { SitePage } from './site-page'

/** A key that nobody has, and that stands for nothing. Whoever holds it back has the keyboard. */
const PROBE = { type: 'keyUp', key: 'F24', code: 'F24', windowsVirtualKeyCode: 135 } as const
const MOST_PROBES = 20
const NEXT_TRY_MS = 5
/** The user's keys must never wait for a document that does not answer. */
const ANSWER_LIMIT_MS = 1000
const LONGEST_LOAN_MS = 2000
const COMPOSING_LIMIT_MS = 5000
/** How long a key can be with the input method before a document hears of it. */
const INPUT_METHOD_MS = 100
const SHIFT = 8
/** A key can still be on its way through a page that already answers, but not after a frame. Some never draw one. */
const NEXT_FRAME = 'new Promise(done => { requestAnimationFrame(() => done()); setTimeout(done, 50) })'

const keyboards = new WeakMap<AppWindow, LentKeyboard>()

/**
 * Chromium gives keys to whatever has the keyboard, and a press takes it. So a page gets it for as long as the events
 * take. What the user types meanwhile is held back, and typed again where it belongs.
 */
export async function withKeyboard(
  page: SitePage,
  events: readonly PageInput[],
  send: () => Promise<void>,
): Promise<void> {
  const keyboard = keyboards.get(page.window) ?? new LentKeyboard(windowOf(page.window))
  keyboards.set(page.window, keyboard)
  await keyboard.lend(page, events, send)
}

/** Settles when the page has told of every key that was on its way there. */
export async function keysToldBy(page: SitePage): Promise<void> {
  await inTime(page.runInDocuments(NEXT_FRAME), ANSWER_LIMIT_MS)
}

class LentKeyboard {
  /** It is no site. */
  readonly key = ''
  readonly #window: ApplicationWindow
  readonly #turns = new InTurn()
  readonly #probed = createEvent<object | undefined>()
  readonly #passed = createEvent()
  /** How many loans are still to come. */
  #waiting = 0
  /** The window and the sites that the present loans have told to hold keys. */
  readonly #holding = new Set<object>()
  #held: HeldKey[] = []
  /** How many keys each document has told of. */
  #heard: Record<string, number> = {}

  constructor(window: ApplicationWindow) {
    this.#window = window
    const stop = keyHeld.on(({ window, site, report }) => {
      if (window === this.#window) this.#hear(report, site)
    })
    window.closed(stop)
  }

  /** Settles when the page has had the events. The user's keys may still be on their way back then. */
  lend(page: SitePage, events: readonly PageInput[], send: () => Promise<void>): Promise<void> {
    this.#waiting += 1
    return new Promise((resolve, reject) => {
      void this.#turns.run(async () => {
        this.#waiting -= 1
        const stopFocus = this.#keepWindowFocused()
        await this.#lendNow(page, events, send).then(resolve, reject)
        await this.#giveBack(page)
        if (this.#waiting === 0) this.#holding.clear()
        stopFocus()
      })
    })
  }

  async #lendNow(page: SitePage, events: readonly PageInput[], send: () => Promise<void>): Promise<void> {
    let thaw: (() => void) | undefined
    try {
      thaw = await this.#holdKeys(page)
      await page.moveKeyboard('site')
      const keys = events.flatMap(passingKey)
      if (events.some(([method]) => method !== 'Input.dispatchMouseEvent')) await this.#untilAt(page)
      if (keys.length > 0) await page.runInDocuments(holdingCode(keys, 'agent'))
      await untilSent(page, send())
    } finally {
      await page.moveKeyboard('user')
      if (thaw) {
        // Chromium learns only with the next frame which document the input method writes to.
        await this.#untilDrawn(page)
        // A document that still held keys would take accents apart.
        while (!(await this.#giveBackHeld(page)));
        thaw()
        await sleep(INPUT_METHOD_MS)
      }
    }
  }

  #hear(report: HeldReport, site: object | undefined): void {
    if (report.type === 'passed') {
      this.#passed.emit()
      return
    }
    const { document, count, key } = report
    this.#heard[document] = count
    if (key.key === PROBE.key) this.#probed.emit(site)
    else if (this.#holding.has(site ?? this.#window)) this.#held.push(key)
    else this.#releaseLate(site)
  }

  /** A page that has hung until now. Its user may have turned to anything since, so its keys are typed nowhere. */
  #releaseLate(site: object | undefined): void {
    const page = [...openSites].find(open => open === site)
    void page?.runInDocuments(this.#releasingCode())
  }

  /** The window's page is to notice nothing. */
  #keepWindowFocused(): () => void {
    if (!this.#window.state.focused) return () => {}
    this.#window.followSiteFocus(this, true)
    return () => this.#window.followSiteFocus(this, false)
  }

  /**
   * No key that is typed again reaches an input method. So the keys of its user have to wait before anybody reads them,
   * until the answer is called.
   */
  async #holdKeys(page: SitePage): Promise<(() => void) | undefined> {
    for (const end = Date.now() + COMPOSING_LIMIT_MS; ; await sleep(NEXT_TRY_MS * 10)) {
      const uses = await this.#runAround(page, 'inputMethodUse()')
      if (!uses.includes('now')) {
        const mayCompose = uses.includes('before') && this.#window.state.focused
        const thaw = mayCompose ? await freezeKeyboard() : undefined
        if (thaw) await sleep(INPUT_METHOD_MS)
        const code = holdingCode([], 'user')
        const answers = await Promise.all([this.#runInPage(page, code), this.#runAround(page, code)])
        if (!answers.flat().includes(false)) return thaw
        await this.#giveBack(page)
        thaw?.()
      }
      if (Date.now() > end) throw new Error('The user is typing. Try again in a moment.')
    }
  }

  async #untilDrawn(page: SitePage): Promise<void> {
    await Promise.all([this.#runInPage(page, NEXT_FRAME), this.#runAround(page, NEXT_FRAME)])
  }

  async #untilAt(page: SitePage): Promise<void> {
    for (let tries = 0; tries < MOST_PROBES; tries++) {
      const probed = new Promise<object | undefined>(resolve => {
        const stop = this.#probed.on(site => {
          stop()
          resolve(site)
        })
      })
      page.target.session.send('Input.dispatchKeyEvent', PROBE)
      if ((await inTime(probed, ANSWER_LIMIT_MS)) === page) return
      await sleep(NEXT_TRY_MS)
    }
    throw new Error('The page cannot have the keyboard now. Ask the user to close what lies in front of it.')
  }

  /** Somebody who types on and on holds up no agent: the next loan goes on from here. */
  async #giveBack(page: SitePage): Promise<void> {
    while (!(await this.#giveBackHeld(page))) if (this.#waiting > 0) return
  }

  /** Whether there was nothing left, and new keys go their own way again. */
  async #giveBackHeld(page: SitePage): Promise<boolean> {
    await this.#hearOut(page)
    const keys = this.#held.splice(0).toSorted((one, other) => one.time - other.time)
    if (keys.length === 0) return this.#release(page)
    await this.#typeAgain(page, keys)
    return false
  }

  /** Of two keys in different documents the later one may be heard of first. Each tells before it answers. */
  async #hearOut(page: SitePage): Promise<void> {
    await Promise.all([this.#runInPage(page, NEXT_FRAME), this.#runAround(page, '0')])
  }

  /** Chromium may answer before a key has arrived, and it must not be taken for a new one then. */
  async #typeAgain(page: SitePage, keys: readonly HeldKey[]): Promise<void> {
    const passing = keys.map(({ type, key }) => `${type} ${key}`)
    await this.#runAround(page, holdingCode(passing, 'user'))
    let left = keys.length
    let tellPassed = () => {}
    const stop = this.#passed.on(() => {
      left -= 1
      tellPassed()
    })
    for (const key of keys) this.#window.pressKey(typedAgain(key))
    // However many they are, each may take its time.
    while (left > 0) {
      const passed = new Promise<true>(resolve => {
        tellPassed = () => resolve(true)
      })
      if (!(await inTime(passed, ANSWER_LIMIT_MS))) break
    }
    stop()
  }

  /** What has the user's keyboard comes last, for no key may overtake one that was held in the page. */
  async #release(page: SitePage): Promise<boolean> {
    const code = this.#releasingCode()
    if ((await this.#runInPage(page, code)).includes(false)) return false
    return !(await this.#runAround(page, code)).includes(false)
  }

  #releasingCode(): string {
    return `releaseKeys(${JSON.stringify(this.#heard)})`
  }

  /** A page that shows a dialog, or runs a long script, answers only after that. */
  async #runInPage(page: SitePage, code: string): Promise<unknown[]> {
    this.#holding.add(page)
    const answers = page.runInDocuments(code)
    return page.state.dialog ? [] : ((await inTime(answers, ANSWER_LIMIT_MS)) ?? [])
  }

  /** Runs code wherever else the user's keyboard can be. */
  async #runAround(page: SitePage, code: string): Promise<unknown[]> {
    const sites = [...openSites].filter(
      site => site !== page && site.window === this.#window && site.state.focused,
    )
    this.#holding.add(this.#window)
    const own = page.state.focused ? [this.#runInPage(page, code)] : []
    const answers = await Promise.all([
      this.#window.runInFrames(code),
      ...sites.map(site => this.#runInPage(site, code)),
      ...own,
    ])
    return answers.flat()
  }
}

/** A page that opens a dialog answers no more, and its user needs the keyboard. */
export async function untilSent(page: SitePage, sent: Promise<void>): Promise<void> {
  let stop = () => {}
  const dialog = new Promise<true>(resolve => {
    stop = page.events(event => event.type === 'dialog' && event.on && resolve(true))
  })
  try {
    const hasEnded = await inTime(Promise.race([sent.then(() => true), dialog]), LONGEST_LOAN_MS)
    if (!hasEnded) throw new Error('The page does not answer. Reload it or navigate elsewhere.')
  } finally {
    stop()
  }
}

function holdingCode(passing: readonly string[], by: 'agent' | 'user'): string {
  return `holdKeys(${JSON.stringify(passing)}, '${by}')`
}

function passingKey([method, params]: PageInput): string[] {
  if (method !== 'Input.dispatchKeyEvent') return []
  const { type, key } = params as { type: string; key: string }
  return [`${type.toLowerCase()} ${key}`]
}

function typedAgain({ type, key, code, keyCode, location, modifiers, repeat }: HeldKey) {
  const isText = key.length === 1 && (modifiers & ~SHIFT) === 0
  const text = key === 'Enter' ? '\r' : isText ? key : undefined
  return {
    type: type === 'keyup' ? ('keyUp' as const) : text ? ('keyDown' as const) : ('rawKeyDown' as const),
    key,
    code,
    windowsVirtualKeyCode: keyCode,
    location,
    modifiers,
    autoRepeat: repeat,
    text: type === 'keydown' ? text : undefined,
  }
}
