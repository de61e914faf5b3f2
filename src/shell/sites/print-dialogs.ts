import type { Target } from '../chromium/browser'

/** How long a busy computer takes at most from a site's call to the dialog. */
const LATEST_DIALOG_MS = 30_000

const CLOSE_DIALOG = `chrome.send('closePrintPreviewDialog'); chrome.send('dialogClose')`

/** The site that may print, until its dialog has come. */
let granted: { site: object; at: number } | undefined

/** The next dialog is this site's. */
export function expectPrintDialog(site: object): void {
  granted = { site, at: performance.now() }
}

export function isPrintDialogExpected(site = granted?.site): boolean {
  return granted !== undefined && granted.site === site && performance.now() - granted.at < LATEST_DIALOG_MS
}

/**
 * Calls back when a new page is Chromium's print dialog. PDF documents open it without a call that could be held up, so
 * it is closed again when they may not.
 */
export function watchForPrintDialog(page: Target, mayPrint: () => Promise<boolean>, found: () => void): void {
  const { session } = page
  session.send('Page.enable')
  const stop = session.on('Page.frameStartedNavigating', ({ url }) => {
    stop()
    if (!url.startsWith('chrome://print')) return
    found()
    const isGranted = isPrintDialogExpected() || mayPrint()
    granted = undefined
    // Only its own document can close it. Without the first word Chromium would go on printing for nobody, and end.
    session.on('Page.frameNavigated', async ({ frame }) => {
      if (frame.parentId || (await isGranted)) return
      session.send('Runtime.evaluate', { expression: CLOSE_DIALOG })
    })
  })
}
