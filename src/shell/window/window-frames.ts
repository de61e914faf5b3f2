import { setTimeout as sleep } from 'node:timers/promises'
import { type Target, targetAttached } from '../chromium/browser'
import { inTime } from '../in-time'
import type { FrameReport } from '../page/frame-report'
import { FrameScript } from './frame-scripts'
import { guardWindowRequests } from './window-requests'

/** While the keyboard goes from one document to another, neither has it. */
const FOCUS_GAP_MS = 50
const ANSWER_LIMIT_MS = 500
/** Some sites never tell that they have got it. */
const LONGEST_GAP_MS = 2000

/** What tells by itself whether it has the keyboard. */
export interface FocusedSite {
  readonly key: string
  readonly isShown: boolean
}

/** The page of a window with all frames and sites in it, wherever they run. */
export class WindowFrames {
  readonly #report: (report: FrameReport) => void
  readonly #focusChanged: (hasFocus: boolean) => void
  readonly #scripts = new Map<Target, FrameScript>()
  readonly #focusedSites = new Set<FocusedSite>()
  readonly #stopWatching = targetAttached.on(target => this.#watchFrame(target))
  #hasFocus = false
  /** The user is in another program, whatever Chromium tells. */
  #isLeft = false
  /** The site that has had the keyboard last; empty for the page itself. */
  #lastSite = ''
  #hasEnded = false

  /** `focusChanged` tells of the window as a whole. */
  constructor(
    page: Target,
    report: (report: FrameReport) => void,
    focusChanged: (hasFocus: boolean) => void,
  ) {
    this.#report = report
    this.#focusChanged = focusChanged
    this.#watch(page)
  }

  /**
   * A site in the window has got or lost the keyboard. Tells which one has it now: a busy site hears that it has got it when
   * it may have lost it to another one, and a hidden one may not have heard yet that it has lost it.
   */
  followSite(site: FocusedSite, hasFocus: boolean): string | undefined {
    if (hasFocus) {
      this.#focusedSites.add(site)
      this.#lastSite = site.key
    } else this.#focusedSites.delete(site)
    void this.#followFocus()
    return [...this.#focusedSites].findLast(({ isShown }) => isShown)?.key
  }

  /** With an agent's input, Chromium gives the window the focus for good, also while its user is in another program. */
  leaveToAgent(): void {
    this.#isLeft = !this.#someHasFocus()
  }

  /** The user has pressed a button or key in the window. */
  followUser(): void {
    if (!this.#isLeft) return
    this.#isLeft = false
    this.#announceFocus()
  }

  /** Runs code in the shell's world of every document. */
  async run(expression: string): Promise<unknown[]> {
    return (await Promise.all([...this.#scripts.values()].map(script => script.run(expression)))).flat()
  }

  end(): void {
    this.#stopWatching()
    this.#hasEnded = true
  }

  #watchFrame(target: Target): void {
    if (target.info.type === 'iframe' && target.parent && this.#scripts.has(target.parent))
      this.#watch(target)
  }

  #watch(target: Target): void {
    guardWindowRequests(target.session)
    const script = new FrameScript(target, report => {
      if (report.type !== 'focus') this.#report(report)
      else {
        if (report.on) this.#lastSite = ''
        void this.#followFocus()
      }
    })
    this.#scripts.set(target, script)
    target.ended(() => this.#scripts.delete(target))
  }

  async #followFocus(): Promise<void> {
    const end = Date.now() + LONGEST_GAP_MS
    while (!this.#someHasFocus()) {
      await sleep(FOCUS_GAP_MS)
      if (Date.now() > end || !(await this.#isMoving())) break
    }
    if (!this.#hasEnded) this.#announceFocus()
  }

  /**
   * Whether the page has given the keyboard to another document than the last one that had it. A busy document learns late
   * that it has got it, but tells of it before it answers.
   */
  async #isMoving(): Promise<boolean> {
    const answers = await inTime(this.run('siteWithKeyboard()'), ANSWER_LIMIT_MS)
    const site = answers?.find(name => name !== undefined)
    return site !== undefined && site !== this.#lastSite
  }

  #announceFocus(): void {
    const hasFocus = this.#someHasFocus()
    if (hasFocus === this.#hasFocus) return
    this.#hasFocus = hasFocus
    const [page] = this.#scripts.values()
    page?.run(`announceWindowFocus(${hasFocus})`)
    this.#focusChanged(hasFocus)
  }

  #someHasFocus(): boolean {
    if (this.#isLeft) return false
    return this.#focusedSites.size > 0 || [...this.#scripts.values()].some(script => script.hasFocus)
  }
}
