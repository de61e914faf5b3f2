import type { Target } from '../chromium/browser'

/** How long a busy computer takes at most from a site's call to the dialog. */
const LATEST_DIALOG_MS = 30_000

const CLOSE_DIALOG = `chrome.send('closePrintPreviewDialog'); chrome.send('dialogClose')`

/** The press for which a site may print, until the dialog has come. */
let granted: { press: object; at: number } | undefined

/** The next dialog comes of this press. */
export function expectPrintDialog(press: object): void {
  granted = { press, at: performance.now() }
}

export function isPrintDialogExpected(press = granted?.press): boolean {
  return granted !== undefined && granted.press === press && performance.now() - granted.at < LATEST_DIALOG_MS
}

/** Calls back when a new page is Chromium's print dialog. One that no site may open is closed again. */
export function watchForPrintDialog(page: Target, found: () => void): void {
  const { session } = page
  session.send('Page.enable')
  const stop = session.on('Page.frameStartedNavigating', ({ url }) => {
    stop()
    if (!url.startsWith('chrome://print')) return
    found()
    const isGranted = isPrintDialogExpected()
    granted = undefined
    if (isGranted) return
    // Only its own document can close it. Without the first word Chromium would go on printing for nobody, and end.
    session.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) session.send('Runtime.evaluate', { expression: CLOSE_DIALOG })
    })
  })
}
