import { type Target, targetAttached } from '../chromium/browser'
import { inTime } from '../in-time'
import type { FrameReport } from '../page/frame-report'
import { FrameScript } from './frame-scripts'
import { guardWindowRequests } from './window-requests'

/** While the keyboard goes from one document to another, neither has it. */
const FOCUS_GAP_MS = 50
const ANSWER_LIMIT_MS = 500

/** The page of a window with all frames and sites in it, wherever they run. */
export class WindowFrames {
  readonly #report: (report: FrameReport) => void
  readonly #focusChanged: (hasFocus: boolean) => void
  readonly #scripts = new Map<Target, FrameScript>()
  readonly #focusedSites = new Set<object>()
  readonly #stopWatching = targetAttached.on(target => this.#watchFrame(target))
  #hasFocus = false
  #focusTimer: NodeJS.Timeout | undefined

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

  /** A site in the window has got or lost the keyboard. */
  followSite(site: object, hasFocus: boolean): void {
    if (hasFocus) this.#focusedSites.add(site)
    else this.#focusedSites.delete(site)
    this.#followFocus()
  }

  /** Runs code in the shell's world of every document. */
  async run(expression: string): Promise<unknown[]> {
    return (await Promise.all([...this.#scripts.values()].map(script => script.run(expression)))).flat()
  }

  end(): void {
    this.#stopWatching()
    clearTimeout(this.#focusTimer)
  }

  #watchFrame(target: Target): void {
    if (target.info.type === 'iframe' && target.parent && this.#scripts.has(target.parent))
      this.#watch(target)
  }

  #watch(target: Target): void {
    guardWindowRequests(target.session)
    const script = new FrameScript(target, report => {
      if (report.type === 'focus') this.#followFocus()
      else this.#report(report)
    })
    this.#scripts.set(target, script)
    target.ended(() => this.#scripts.delete(target))
  }

  #followFocus(): void {
    clearTimeout(this.#focusTimer)
    if (this.#someHasFocus()) this.#announceFocus()
    else this.#focusTimer = setTimeout(() => this.#announceLoss(), FOCUS_GAP_MS)
  }

  /** A busy document learns late that it has got the keyboard, but tells of it before it answers. */
  async #announceLoss(): Promise<void> {
    await inTime(this.run('0'), ANSWER_LIMIT_MS)
    this.#announceFocus()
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
    return this.#focusedSites.size > 0 || [...this.#scripts.values()].some(script => script.hasFocus)
  }
}
