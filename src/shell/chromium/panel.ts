import type { Session } from './protocol'

/** What Chromium draws above and below a panel's page: a strip with the page's address, and a border. */
export const PANEL_FRAME_HEIGHT = 38

/** The document of a window that has opened a panel. */
export interface OpenerDocument {
  isThere(): Promise<boolean>
}

/** Has a window's page open a panel with another page in it. */
export async function openPanel(opener: Session, address: string): Promise<OpenerDocument> {
  const { result, exceptionDetails } = await opener.send('Runtime.evaluate', {
    expression: `(${SHOW_IN_PANEL})(${JSON.stringify(address)})`,
    userGesture: true,
    awaitPromise: true,
  })
  const { objectId } = result
  if (exceptionDetails || !objectId)
    throw new Error(exceptionDetails?.exception?.description ?? 'Chromium has opened no panel.')
  return {
    // The object goes with its document.
    isThere: () =>
      opener.send('Runtime.callFunctionOn', { objectId, functionDeclaration: '() => {}' }).then(
        () => true,
        () => false,
      ),
  }
}

/** The panel's own document can go nowhere, so the page stands in a frame. */
const SHOW_IN_PANEL = `async address => {
  const { document } = await documentPictureInPicture.requestWindow({ disallowReturnToOpener: true })
  const page = document.createElement('iframe')
  page.src = address
  page.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0'
  document.body.append(page)
  return {}
}`
