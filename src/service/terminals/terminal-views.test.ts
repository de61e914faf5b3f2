import { Socket } from 'node:net'
import { expect, test, vi } from 'vitest'
import type { Announcements } from '../connections/announcements'
import { Connection } from '../connections/connection'
import type { Pane } from './pane'
import { TerminalViews } from './terminal-views'
import type { Terminals } from './terminals'

test('a client that leaves while its terminal is being found again leaves no view behind', async () => {
  let tellFound = (_terminalId: string) => {}
  const terminalOf = () => new Promise<string>(resolve => (tellFound = resolve))
  const ask = vi.fn()
  const views = new TerminalViews(
    { onFrame() {}, terminalOf, ask } as unknown as Terminals,
    {} as Announcements,
  )
  const connection = new Connection(new Socket())
  const shown = views.show(connection, {} as Pane).catch(() => {})
  connection.close()
  views.closeAll(connection)
  tellFound('terminal')
  await shown
  expect(ask).not.toHaveBeenCalled()
})
