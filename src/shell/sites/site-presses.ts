import { setTimeout as sleep } from 'node:timers/promises'
import { TYPING_PAUSE_MS } from '../../domain/typing-pause'
import type { PageUser } from '../page/frame-report'
import type { SiteErrand, SitePress } from '../page/site-gate'
import type { UserInput } from '../page/site-report'
import { createEvent } from '../subscription'

/** As long as in every browser: sites often ask a server before they do what they were pressed for. */
export const FRESH_MS = 5000
/** Some events reach the document only after the protocol has answered. */
const LATEST_EVENT_MS = 1000

type SentEvent = Pick<UserInput, 'type' | 'position'>

export interface Press {
  /** Nothing for an agent's, which never brings anything in front. */
  userAt?: number
  /** A press counts for one errand of each kind. */
  readonly spent: Set<SiteErrand>
  /** The page was not pressed, but led to an address, and nothing has come from there. */
  readonly isAddress?: boolean
}

/** What shows a document, and what shows the one around it. */
interface Process {
  readonly parent?: Process
}

/**
 * Tells what the user does in a site from what agents do there, and what either entitles the site to. A press in a frame
 * also counts for what is around it, but the frame of another site has only its own.
 */
export class SitePresses {
  /** What agents have sent, and no document has told of yet. */
  readonly #sent = new Set<SentEvent>()
  readonly #heard = createEvent<UserInput>()
  readonly #agentPressed = createEvent()
  readonly #userChanged = createEvent<PageUser>()
  #lastUser: PageUser = 'user'
  #pressedAt = 0
  #actedAt = 0
  #typedAt = Number.NEGATIVE_INFINITY
  /** What counts for all documents, and what has been pressed since. */
  #everywhere: Press = { spent: new Set(['popup', 'download']) }
  #presses = new WeakMap<Process, Press>()
  #latest = this.#everywhere

  /** All that the user does. */
  get byUser() {
    return this.#heard.on
  }

  /** Tells each time before an agent presses a button or a key. */
  get byAgent() {
    return this.#agentPressed.on
  }

  /** Tells who uses the page from now on. */
  get userChanged() {
    return this.#userChanged.on
  }

  get lastUser(): PageUser {
    return this.#lastUser
  }

  /** When the user has pressed a button here last, in milliseconds since 1970. */
  get pressedAt(): number {
    return this.#pressedAt
  }

  /** The same for all that they do. */
  get actedAt(): number {
    return this.#actedAt
  }

  /** Until the user types no more: the rest is not meant for what would come up meanwhile. */
  async typingPaused(): Promise<void> {
    const restMs = this.#typedAt + TYPING_PAUSE_MS - performance.now()
    if (restMs <= 0) return
    await sleep(restMs)
    await this.typingPaused()
  }

  /** Another one for each press. Where it is not known what asks, all that was pressed counts. */
  last(process?: Process): Press {
    return process ? (this.#presses.get(process) ?? this.#everywhere) : this.#latest
  }

  /** A document tells of input. Keys of agents are never told of. */
  hear(input: UserInput, process: Process): void {
    const sent = [...this.#sent].find(
      ({ type, position }) => type === input.type && isSamePixel(position, input.position),
    )
    if (sent) {
      this.#sent.delete(sent)
      return
    }
    this.#setUser('user')
    this.#actedAt = input.time
    if (input.type === 'mouseDown') this.#pressedAt = input.time
    if (input.type === 'keyDown') this.#typedAt = performance.now()
    if (isPress(input)) {
      this.#latest = { userAt: performance.now(), spent: new Set() }
      for (let around: Process | undefined = process; around; around = around.parent)
        this.#presses.set(around, this.#latest)
    }
    this.#heard.emit(input)
  }

  /** An agent presses a button or a key. */
  hearAgent(): void {
    this.#setUser('agent')
    this.#countForAll({ spent: new Set() })
    this.#agentPressed.emit()
  }

  /** The next such event is an agent's. The answer is called when it has been sent. */
  expect(event: SentEvent): () => void {
    this.#sent.add(event)
    return () => setTimeout(() => this.#sent.delete(event), LATEST_EVENT_MS)
  }

  /** Somebody leads the page to an address, which may be a file's. */
  lead(by: PageUser): void {
    this.#setUser(by)
    this.#countForAll({ spent: new Set(['popup']), isAddress: true })
  }

  /** A document has come, and nobody has pressed anything in it. */
  arrive(): void {
    if (this.#latest.isAddress) this.#latest.spent.add('download')
  }

  /** A popup goes on with what its opener was pressed for, but no frame in it does. */
  continue(press: Press, popup: Process): void {
    this.#setUser(press.userAt === undefined ? 'agent' : 'user')
    this.#latest = press
    this.#presses.set(popup, press)
  }

  #setUser(user: PageUser): void {
    if (user === this.#lastUser) return
    this.#lastUser = user
    this.#userChanged.emit(user)
  }

  #countForAll(press: Press): void {
    this.#everywhere = press
    this.#latest = press
    this.#presses = new WeakMap()
  }

  /** What the site has been pressed for, which is spent with this. Its wish may have been held up. */
  spend(errand: SiteErrand, heldMs: number, process?: Process): SitePress {
    const { userAt, spent } = this.last(process)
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
