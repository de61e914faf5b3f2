import { asOne } from '../../domain/as-one'
import { hear } from '../channel'
import { createEvent } from '../subscription'
import { openWindows } from '../window/application-window'
import type { Notice } from './notice'

const reports = createEvent<{ number: unknown; event: unknown }>()
let lastNumber = 0

export function servePageNotices(): void {
  // What has asked for the notice hears that it is shown only after this turn.
  hear('shell:notice', (_from, number, event) => setImmediate(reports.emit, { number, event }))
}

/** Has Chromium show a notice. Nothing is heard of it any more once the document has ended. */
export async function notifyThroughPage(title: string, text: string): Promise<Notice> {
  const window = openWindows.find(({ role }) => role === 'main')
  if (!window) throw new Error('No window is open.')
  const number = ++lastNumber
  await window.contents.ask('shell:notify', number, title, text)

  const [clicked, closed] = [createEvent(), createEvent()]
  const off = asOne(
    reports.on(report => {
      if (report.number === number) (report.event === 'click' ? clicked : closed).emit()
    }),
    window.loaded(closed.emit),
    window.closed(closed.emit),
  )
  closed.on(off)
  return {
    clicked: clicked.on,
    closed: closed.on,
    close: () => window.contents.tell('shell:close-notice', number),
  }
}
