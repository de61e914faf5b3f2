/*
 * Turns the download reports of the shell into transfer cards, one for each download id, kept from
 * its first report to its last.
 */
import { downloads } from '../../shell/partitions'
import { reportFileTransfer } from '../files/transfers/report-file-transfer'

/** Shows what sites give the user to save as every other transfer. */
export function reportDownloads(): void {
  const cards = new Map<string, ReturnType<typeof reportFileTransfer>>()
  downloads(({ id, page, name, size, received, state, reason }) => {
    // Without a page there is no window to show the card in.
    if (!page) return
    const card =
      cards.get(id) ?? reportFileTransfer(page.window.windowId, { direction: 'download', fileName: name })
    cards.set(id, card)
    const isOver = state === 'completed' || state === 'interrupted'
    // The card still gets its last report below, through the local variable.
    if (isOver) cards.delete(id)
    card.report({
      fileName: name,
      transferredBytes: received,
      totalBytes: size,
      state: state === 'completed' ? 'completed' : isOver ? 'failed' : 'running',
      message: reason,
    })
  })
}
