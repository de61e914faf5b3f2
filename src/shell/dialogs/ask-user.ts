import { asOne } from '../../domain/as-one'
import type { AppWindow } from '../app-window'
import type { Box } from '../box'
import { DocumentEnded } from '../messages/connection'
import type { Off } from '../subscription'
import { ApplicationWindow, openWindows, windowOf } from '../window/application-window'
import { DIALOG_PAGE } from './dialog-page'

const FIRST_SIZE = { width: 480, height: 240 }

/**
 * Shows a dialog over a window, or in one of its own, and gives its answer; undefined when the window has been
 * closed instead.
 */
export async function askUser(over: AppWindow | undefined, channel: string, model: object): Promise<unknown> {
  if (over) return askUntilClosed(windowOf(over), channel, model)
  const own = new ApplicationWindow('dialog', DIALOG_PAGE)
  const stop = asOne(
    ...openWindows.filter(({ role }) => role === 'main').map(window => keepBehind(window, own)),
  )
  try {
    await own.launch(centredBox())
    return await askUntilClosed(own, channel, model)
  } finally {
    stop()
    own.end()
  }
}

/** Brings the dialogs that have windows of their own in front. */
export function raiseDialogs(): void {
  for (const window of openWindows) if (window.role === 'dialog') window.raise()
}

/** No window manager knows that the two belong together. */
function keepBehind(window: ApplicationWindow, dialog: ApplicationWindow): Off {
  let wasFocused = window.state.focused
  return window.changed(() => {
    if (window.state.focused && !wasFocused) dialog.raise()
    wasFocused = window.state.focused
  })
}

/** A page that is loaded again has lost the dialog, and gets it once more. */
async function askUntilClosed(window: ApplicationWindow, channel: string, model: object): Promise<unknown> {
  while (window.state.open) {
    window.dialogCount++
    try {
      return await window.contents.ask(channel, model)
    } catch (error) {
      if (!(error instanceof DocumentEnded)) throw error
    } finally {
      window.dialogCount--
    }
  }
  return undefined
}

function centredBox(): Partial<Box> {
  const behind = openWindows.find(({ role, state }) => role !== 'panel' && state.focused) ?? openWindows[0]
  if (!behind) return FIRST_SIZE
  const { x, y, width, height } = behind.state.box
  return {
    ...FIRST_SIZE,
    x: Math.round(x + (width - FIRST_SIZE.width) / 2),
    y: Math.round(y + (height - FIRST_SIZE.height) / 3),
  }
}
