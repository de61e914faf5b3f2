import { setTimeout as sleep } from 'node:timers/promises'
import { type SeenChange, seenChange } from '../../domain/browser-automation/sight'
import type { BrowserPage } from '../../shell/browser-page'
import { evaluateTopDocument } from './evaluate-top-document'
import { readPicture } from './read-picture'
import { untilPainted } from './until-painted'
import { withinLimit } from './within-limit'

/** Whatever moves by itself has moved by then. */
const BETWEEN_SIGHTS_MS = 200
const HIDING_LIMIT_MS = 1000
/** When an action begins, and when the pointer rests where it presses. */
const SIGHTS_BEFORE = 2

/** Finds out whether an action has changed what can be seen of its page. */
export class PageSights {
  readonly #page: BrowserPage
  /** Without a picture where the page could not be seen. */
  readonly #before: (Uint8Array | null)[] = []

  constructor(page: BrowserPage) {
    this.#page = page
  }

  /** To be called while all is still as it was before the action. */
  async keep(): Promise<void> {
    if (this.#before.length < SIGHTS_BEFORE) this.#before.push(await this.#look())
  }

  async change(hasCaret: boolean): Promise<SeenChange> {
    const last = this.#before.at(-1)
    const first = last && (await this.#look())
    if (!last || !first) return 'unseen'
    if (Buffer.compare(last, first) === 0) return 'none'
    const before = this.#before.flatMap(sight => (sight ? [readPicture(sight)] : []))
    const after = [readPicture(first)]
    const change = seenChange(before, after, hasCaret)
    if (change !== 'some') return change
    await sleep(BETWEEN_SIGHTS_MS)
    const second = await this.#look()
    if (!second) return change
    const present = readPicture(second)
    // Such as a button that has only looked pressed for a moment.
    const isAsBefore = seenChange(before, [present], hasCaret) === 'none'
    return isAsBefore ? 'none' : seenChange(before, [...after, present], hasCaret)
  }

  /** Without the agent's own pointer. */
  async #look(): Promise<Uint8Array | null> {
    try {
      const hiding = evaluateTopDocument<boolean>(this.#page, { action: 'hide-cursor' })
      if (await withinLimit(hiding, HIDING_LIMIT_MS)) await untilPainted(this.#page, [])
      return await this.#page.glimpse()
    } catch {
      // The page is too busy, or has gone.
      return null
    }
  }
}
