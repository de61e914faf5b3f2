import type { Session } from './protocol'

/** An empty panel, in the hands of the document that has opened it. */
export class Panel {
  readonly #opener: Session
  readonly #objectId: string

  private constructor(opener: Session, objectId: string) {
    this.#opener = opener
    this.#objectId = objectId
  }

  static async open(opener: Session): Promise<Panel> {
    const { result, exceptionDetails } = await opener.send('Runtime.evaluate', {
      expression: OPEN_PANEL,
      userGesture: true,
      awaitPromise: true,
    })
    if (exceptionDetails || !result.objectId)
      throw new Error(exceptionDetails?.exception?.description ?? result.value)
    return new Panel(opener, result.objectId)
  }

  /** The panel's own document can go nowhere, so the page stands in a frame. */
  async show(address: string): Promise<void> {
    await this.#call(SHOW_PAGE, address)
  }

  /** A panel goes with the document that has opened it. */
  isOpenerThere(): Promise<boolean> {
    return this.#call('() => {}').then(
      () => true,
      () => false,
    )
  }

  async #call(functionDeclaration: string, ...values: unknown[]): Promise<void> {
    await this.#opener.send('Runtime.callFunctionOn', {
      objectId: this.#objectId,
      functionDeclaration,
      arguments: values.map(value => ({ value })),
    })
  }
}

/**
 * Until it has its page, a panel would be white in the dark scheme, too. A refusal is answered as a text: from a page that
 * is just going it would reach nobody, and pass for a fault of that page.
 */
const OPEN_PANEL = `documentPictureInPicture.requestWindow({ disallowReturnToOpener: true }).then(({ document }) => {
  document.documentElement.style.colorScheme = 'light dark'
  return { document }
}, String)`

/** Without an opener, the page does not reach the window's own channel. */
const SHOW_PAGE = `function (address) {
  this.document.defaultView.opener = null
  const page = this.document.createElement('iframe')
  page.src = address
  page.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0'
  this.document.body.append(page)
}`
