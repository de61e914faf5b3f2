import type { Target } from '../chromium/browser'

/**
 * Chromium asks for a security key over the whole window, whichever site wants one. While a page is under test, it asks
 * only the keys of the test, of which there are none.
 */
export class SecurityKeys {
  readonly #session: Target['session']

  /** Has to be made while the page still waits. */
  constructor({ session }: Target) {
    this.#session = session
    this.#hold()
  }

  /** Lets the one request come before the user that the site makes until this settles. */
  async letThrough(request: () => Promise<void>): Promise<void> {
    await this.#session.send('WebAuthn.disable')
    await request()
    this.#hold()
  }

  #hold(): void {
    this.#session.send('WebAuthn.enable', {})
  }
}
