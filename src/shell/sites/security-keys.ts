import { setTimeout as sleep } from 'node:timers/promises'
import type { Target } from '../chromium/browser'

const NEXT_LOOK_MS = 50

/**
 * Chromium asks for a security key over the whole window, whichever site wants one. While a page is under test, it asks
 * only the keys of the test, of which there are none.
 */
export class SecurityKeys {
  readonly #session: Target['session']
  readonly #mayStillCome: () => Promise<boolean>

  /** Has to be made while the page still waits. */
  constructor({ session }: Target, mayStillCome: () => Promise<boolean>) {
    this.#session = session
    this.#mayStillCome = mayStillCome
    this.#hold()
  }

  /** Lets the one request come before the user that the site makes until this settles. */
  async letThrough(request: () => Promise<void>): Promise<void> {
    await this.#session.send('WebAuthn.disable')
    const made = request().then(() => true)
    const isMade = () => Promise.race([made, sleep(NEXT_LOOK_MS, false)])
    // A busy site makes it late, when its user may have turned elsewhere.
    while (!(await isMade()) && (await this.#mayStillCome())) {}
    this.#hold()
  }

  #hold(): void {
    this.#session.send('WebAuthn.enable', {})
  }
}
