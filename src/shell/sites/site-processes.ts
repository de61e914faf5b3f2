import type { Target } from '../chromium/browser'
import { createEvent, createHold } from '../subscription'

/** What the documents of a page know of the keyboard. */
interface DocumentFocus {
  /** While on, they do not hear that the keyboard leaves them. */
  conceal(on: boolean): void
  read(): Promise<boolean>
  /** Where the user's own has been found when the site believes in no other any more. */
  follow(hasFocus: boolean): void
}

/** The processes that show a page: its own, and those of frames from other sites, which come and go. */
export class SiteProcesses {
  readonly all = new Set<Target>()
  /** Only then does the protocol tell of requests. */
  readonly watchNetwork = createHold(on => {
    this.#watchesNetwork = on
    for (const process of this.all) this.#followNetwork(process)
  })
  /** The site does not notice that it loses the keyboard, until this ends. */
  readonly emulateFocus = createHold(on => {
    this.#emulatesFocus = on
    this.#emulated = Promise.allSettled([...this.all].map(process => this.#followEmulation(process)))
  })
  /** The site believes that it has the keyboard, wherever that is, and does not hear of the end of that. */
  readonly pretendFocus = createHold(on => {
    if (on) {
      this.#pretence = Symbol()
      this.#stopEmulation = this.emulateFocus()
      return
    }
    this.#focus.conceal(true)
    this.#stopEmulation()
    this.#focus.conceal(false)
    const pretence = this.#pretence
    void this.#emulated.then(() => this.#endPretence(pretence))
  })
  readonly #added = createEvent<Target>()
  readonly #frameChanged = createEvent()
  readonly #focus: DocumentFocus
  #watchesNetwork = false
  #emulatesFocus = false
  #emulated: Promise<unknown> = Promise.resolve()
  #stopEmulation = () => {}
  #pretence: symbol | undefined

  constructor(focus: DocumentFocus) {
    this.#focus = focus
  }

  get added() {
    return this.#added.on
  }
  /** A frame from another site shows another document, or has gone. */
  get frameChanged() {
    return this.#frameChanged.on
  }
  get emulatesFocus(): boolean {
    return this.#emulatesFocus
  }
  get pretendsFocus(): boolean {
    return this.#pretence !== undefined
  }

  add(process: Target): void {
    this.all.add(process)
    process.ended(() => this.all.delete(process))
    for (const event of ['Target.targetInfoChanged', 'Target.detachedFromTarget'] as const)
      process.session.on(event, () => this.#frameChanged.emit())
    if (this.#watchesNetwork) this.#followNetwork(process)
    if (this.#emulatesFocus) void this.#followEmulation(process)
    this.#added.emit(process)
  }

  #followNetwork({ session }: Target): void {
    if (this.#watchesNetwork) {
      session.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
    } else session.send('Network.disable')
  }

  #followEmulation({ session }: Target): Promise<unknown> {
    return session.send('Emulation.setFocusEmulationEnabled', { enabled: this.#emulatesFocus })
  }

  async #endPretence(pretence: symbol | undefined): Promise<void> {
    const hasFocus = await this.#focus.read()
    // The next one may have begun.
    if (pretence !== this.#pretence) return
    this.#pretence = undefined
    this.#focus.follow(hasFocus)
  }
}
