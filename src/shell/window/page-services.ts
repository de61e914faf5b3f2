/*
 * Connects the channels that window pages send on to the shell functions behind them, finding the
 * window from the sender where the work concerns that window. The casts only inform the compiler,
 * so a page must send its arguments in the order and types that the handlers expect.
 */
import { type Audience, answer, hear } from '../channel'
import { openAddress } from '../desktop'
import { listFolder, makeFolder } from '../dialogs/path-listing'
import { windowOf } from './application-window'

const EVERY_WINDOW: Audience = { roles: ['main', 'panel', 'guide', 'dialog'] }
const WINDOWS_WITH_DIALOGS: Audience = { roles: ['main', 'dialog'] }

/** What the page half of the shell asks for. */
export function servePages(): void {
  hear('shell:open-address', (_from, address) => openAddress(address as string))
  hear('shell:fit', ({ window }, height) => windowOf(window).place({ height: height as number }), {
    roles: ['dialog'],
  })
  hear('shell:moved', ({ window }) => windowOf(window).checkBounds(), EVERY_WINDOW)
  // The number is a key in the page's `heldFiles`, so the page must hold the file before it asks.
  answer('shell:path-of', ({ window }, number) => windowOf(window).contents.pathOfFile(number as number))
  answer('shell:choose-files', ({ window }, number, paths) =>
    windowOf(window).contents.chooseFiles(number as number, paths as string[]),
  )
  answer(
    'shell:list-folder',
    (_from, path, folder) => listFolder(path as string, folder as string | undefined),
    WINDOWS_WITH_DIALOGS,
  )
  answer(
    'shell:make-folder',
    (_from, parent, name) => makeFolder(parent as string, name as string),
    WINDOWS_WITH_DIALOGS,
  )
}
