/*
 * Lets a client or a pane go at the two moments when a view is only half open, while its terminal
 * is being looked for and while a scroll waits for the keeper. Promises that the test settles
 * itself hold the views at these moments, and no view may reach the keeper afterwards.
 */
import { Socket } from 'node:net'
import { expect, test, vi } from 'vitest'
import type { Announcements } from '../connections/announcements'
import { Connection } from '../connections/connection'
import type { Pane } from './pane'
import { TerminalViews } from './terminal-views'
import type { Terminals } from './terminals'

test.each([
  ['client', (views: TerminalViews, connection: Connection) => views.closeAll(connection)],
  ['pane', (views: TerminalViews, connection: Connection) => views.close(connection, 'pane')],
])('a %s that goes while its terminal is being found leaves no view behind', async (_, leave) => {
  let tellFound = (_terminalId: string) => {}
  const terminalOf = () => new Promise<string>(resolve => (tellFound = resolve))
  const ask = vi.fn()
  const views = new TerminalViews(
    { onFrame() {}, terminalOf, ask } as unknown as Terminals,
    {} as Announcements,
  )
  const connection = new Connection(new Socket())
  // show() runs up to its wait for terminalOf before this line is done, so tellFound is set by
  // then. It ends in a rejection, which is expected here.
  const shown = views.show(connection, { id: 'pane' } as Pane).catch(() => {})
  leave(views, connection)
  tellFound('terminal')
  await shown
  expect(ask).not.toHaveBeenCalled()
})

test('a scroll that has waited for the keeper opens no view for a client that has left meanwhile', async () => {
  let keeperComes = () => {}
  const keeper = new Promise<void>(resolve => (keeperComes = resolve))
  const link = { openView: vi.fn(), scrollView: vi.fn() }
  const ask = (task: (present: typeof link) => unknown) => keeper.then(() => task(link))
  const views = new TerminalViews(
    { onFrame() {}, terminalOf: async () => 'terminal', ask } as unknown as Terminals,
    {} as Announcements,
  )
  const connection = new Connection(new Socket())
  const scrolled = views.scroll(connection, { id: 'pane' } as Pane, '-3')
  connection.close()
  // No view is registered yet, so this removes nothing; what stops the scroll is that show() finds
  // the connection closed.
  views.closeAll(connection)
  keeperComes()
  await expect(scrolled).rejects.toThrow()
  expect(link.openView).not.toHaveBeenCalled()
})
