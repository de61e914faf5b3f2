import { setTimeout as sleep } from 'node:timers/promises'
import type { AppWindow } from '../app-window'
import type { Target } from '../chromium/browser'
import type { CoveringErrand } from '../page/site-gate'
import { windowOf } from '../window/application-window'

/**
 * How long a dialog of Chromium's may take to come. Only that for printing is a page, whose end is known. By the end of
 * this time that for security keys has come, and one for printing waits behind it.
 */
const LATEST_DIALOG_MS = {
  // On a busy computer.
  print: 30_000,
  // Once it is there, its user can press nothing in any site.
  'security-key': 1000,
}

const CLOSE_DIALOG = `chrome.send('closePrintPreviewDialog'); chrome.send('dialogClose')`

interface Dialog {
  readonly errand: keyof typeof LATEST_DIALOG_MS
  /** What it has been let through for. */
  readonly press: object
  /** Whether its user is still with the site. */
  mayStillCome(): Promise<boolean>
  /** Endless while it is known to be there. */
  until: number
}

/** The last one over each window, by the page of that: after Chromium has ended, with its dialogs, it has another. */
const dialogs = new WeakMap<Target, Dialog>()
/** It is still to come. */
let printDialog: Dialog | undefined

/**
 * Lets a dialog come over the window, unless there is one. Chromium lays that for security keys over that for printing,
 * which no key closes any more.
 */
export function admitDialog(
  window: AppWindow,
  errand: CoveringErrand,
  press: object,
  mayStillCome: () => Promise<boolean>,
): boolean {
  // What the window itself shows, or another program, is in nobody's way.
  if (errand === 'files' || errand === 'program') return true
  const page = windowOf(window).target
  if (!page) return false
  const present = dialogs.get(page)
  // What has shown nothing yet may be tried again.
  const isInWay = present?.errand !== errand || present.until === Infinity
  if (present && isInWay && isThere(present)) return false
  const dialog = { errand, press, mayStillCome, until: performance.now() + LATEST_DIALOG_MS[errand] }
  dialogs.set(page, dialog)
  if (errand === 'print') printDialog = dialog
  return true
}

/** Settles when none for security keys is on its way. Nothing tells whether its user has closed it by now. */
export async function keyDialogArrived(window: AppWindow): Promise<void> {
  const page = windowOf(window).target
  const present = page && dialogs.get(page)
  while (present?.errand === 'security-key' && isThere(present))
    await sleep(present.until - performance.now())
}

/** Whether the print dialog may still come that is on its way for this press. Nothing when there is none. */
export async function mayExpectedPrintCome(press: object): Promise<boolean | undefined> {
  const dialog = printDialog
  if (dialog?.press !== press || !isThere(dialog)) return undefined
  const mayCome = await dialog.mayStillCome()
  if (!mayCome) dialog.until = 0
  return mayCome
}

function isThere({ until }: Dialog): boolean {
  return performance.now() < until
}

/**
 * Calls back when a new page is Chromium's print dialog. One that no site may open is closed again, and so is one that comes
 * too late.
 */
export function watchForPrintDialog({ session, ended }: Target, found: () => void): void {
  session.send('Page.enable')
  const stop = session.on('Page.frameStartedNavigating', ({ url }) => {
    stop()
    if (!url.startsWith('chrome://print')) return
    found()
    const dialog = printDialog
    printDialog = undefined
    const isExpected = dialog !== undefined && isThere(dialog)
    if (isExpected) {
      dialog.until = Infinity
      ended(() => (dialog.until = 0))
    }
    // Only its own document can close it. Without the first word Chromium would go on printing for nobody, and end.
    session.on('Page.frameNavigated', async ({ frame }) => {
      if (frame.parentId || (isExpected && (await dialog.mayStillCome()))) return
      session.send('Runtime.evaluate', { expression: CLOSE_DIALOG })
    })
  })
}
