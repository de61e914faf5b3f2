import type { Target } from '../chromium/browser'
import { createEvent, createHold } from '../subscription'

/** The processes that show a page: its own, and those of frames from other sites, which come and go. */
export class SiteProcesses {
  readonly all = new Set<Target>()
  /** Only then does the protocol tell of requests. */
  readonly watchNetwork = createHold(on => {
    this.#watchesNetwork = on
    for (const process of this.all) this.#followNetwork(process)
  })
  /** The site believes that it has the keyboard, wherever that is. */
  readonly pretendFocus = createHold(on => {
    if (on) this.#pretendsFocus = true
    const emulated = [...this.all].map(process => this.#emulateFocus(process, on))
    if (!on) void Promise.allSettled(emulated).then(() => this.#endPretence())
  })
  readonly #added = createEvent<Target>()
  readonly #pretenceEnded: () => Promise<void>
  #watchesNetwork = false
  #pretendsFocus = false

  constructor(pretenceEnded: () => Promise<void>) {
    this.#pretenceEnded = pretenceEnded
  }

  get added() {
    return this.#added.on
  }
  get pretendsFocus(): boolean {
    return this.#pretendsFocus
  }

  add(process: Target): void {
    this.all.add(process)
    process.ended(() => this.all.delete(process))
    if (this.#watchesNetwork) this.#followNetwork(process)
    if (this.#pretendsFocus) void this.#emulateFocus(process, true)
    this.#added.emit(process)
  }

  #followNetwork({ session }: Target): void {
    if (this.#watchesNetwork) {
      session.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
    } else session.send('Network.disable')
  }

  #emulateFocus({ session }: Target, enabled: boolean): Promise<unknown> {
    return session.send('Emulation.setFocusEmulationEnabled', { enabled })
  }

  async #endPretence(): Promise<void> {
    await this.#pretenceEnded()
    this.#pretendsFocus = false
  }
}
