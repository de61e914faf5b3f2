import type { SiteErrand, SitePress } from '../page/site-gate'
import type { UserInput } from '../page/site-report'
import { createEvent } from '../subscription'

/** As long as in every browser: sites often ask a server before they do what they were pressed for. */
export const FRESH_MS = 5000
/** Some events reach the document only after the protocol has answered. */
const LATEST_EVENT_MS = 1000

type SentEvent = Pick<UserInput, 'type' | 'position'>

interface Press {
  /** Nothing for an agent's, which never brings anything in front. */
  userAt?: number
  /** A press counts for one errand of each kind. */
  readonly spent: Set<SiteErrand>
  /** The page was not pressed, but led to an address, and nothing has come from there. */
  readonly isAddress?: boolean
}

/** Tells what the user does in a site from what agents do there, and what either entitles the site to. */
export class SitePresses {
  /** What agents have sent, and no document has told of yet. */
  readonly #sent = new Set<SentEvent>()
  readonly #heard = createEvent<UserInput>()
  #pressedAt = 0
  #last: Press = { spent: new Set(['popup', 'download']) }

  /** All that the user does. */
  get byUser() {
    return this.#heard.on
  }
  /** When the user has pressed a button here last, in milliseconds since 1970. */
  get pressedAt(): number {
    return this.#pressedAt
  }
  /** Another one for each press. */
  get last(): object {
    return this.#last
  }

  /** A document tells of input. Keys of agents are never told of. */
  hear(input: UserInput): void {
    const sent = [...this.#sent].find(
      ({ type, position }) => type === input.type && isSamePixel(position, input.position),
    )
    if (sent) {
      this.#sent.delete(sent)
      return
    }
    if (input.type === 'mouseDown') this.#pressedAt = input.time
    if (isPress(input)) this.#last = { userAt: performance.now(), spent: new Set() }
    this.#heard.emit(input)
  }

  /** An agent presses a button or a key. */
  hearAgent(): void {
    this.#last = { spent: new Set() }
  }

  /** The next such event is an agent's. The answer is called when it has been sent. */
  expect(event: SentEvent): () => void {
    this.#sent.add(event)
    return () => setTimeout(() => this.#sent.delete(event), LATEST_EVENT_MS)
  }

  /** Somebody leads the page to an address, which may be a file's. */
  lead(): void {
    this.#last = { spent: new Set(['popup']), isAddress: true }
  }

  /** A document has come, and nobody has pressed anything in it. */
  arrive(): void {
    if (this.#last.isAddress) this.#last.spent.add('download')
  }

  /** A popup goes on with what its opener was pressed for. */
  continue(opener: SitePresses): void {
    this.#last = opener.#last
  }

  /** What the site has been pressed for, which is spent with this. Its wish may have been held up. */
  spend(errand: SiteErrand, heldMs: number): SitePress {
    const { userAt, spent } = this.#last
    if (spent.has(errand)) return 'none'
    spent.add(errand)
    return userAt !== undefined && performance.now() - userAt < FRESH_MS + heldMs ? 'fresh' : 'earlier'
  }
}

/** Escape is pressed to be rid of something. */
function isPress({ type, key }: UserInput): boolean {
  return type !== 'mouseWheel' && key !== 'Escape'
}

/** Chromium cuts fractions off. In an embedded document the place is not known. */
function isSamePixel(sent: UserInput['position'], heard: UserInput['position']): boolean {
  if (!sent || !heard) return true
  return Math.floor(sent.x) === Math.floor(heard.x) && Math.floor(sent.y) === Math.floor(heard.y)
}
