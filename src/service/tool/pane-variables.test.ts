/*
 * Runs a real tmux server between two panes of a test service, and checks which pane the service
 * marks as the caller's own. `tell` makes a shell inside tmux save its variables to a file;
 * `shownIn` loads them into this process and asks for the list of panes. The steps build on each
 * other, since each changes which pane shows a session.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openPane } from '../agents/testing/replayed-agent'
import { startTestService } from '../testing/test-service'
import { askService } from './ask-service'

test.skipIf(!existsSync('/usr/bin/tmux'))(
  'a program in tmux acts for the terminal that shows it, and not for the one that started the server',
  async () => {
    const service = await startTestService()
    const client = await service.connect('a')
    const { id } = await client.createWorkspace(service.home, 'Test')
    const [first, second] = [
      await openPane(client, id, service.home),
      await openPane(client, id, service.home),
    ]
    // A socket of its own keeps `kill-server` away from other tmux servers on the machine.
    const socket = join(service.home, 'tmux')
    /** Asks as a program does that has the variables in the file. */
    const shownIn = async (file: string) => {
      const path = join(service.home, file)
      await vi.waitFor(() => expect(existsSync(path)).toBe(true))
      for (const line of readFileSync(path, 'utf8').trim().split('\n')) {
        const [name, value] = line.split('=') as [string, string]
        vi.stubEnv(name, value)
      }
      const { tabs } = JSON.parse(await askService({ verb: 'pane list', given: {} }))
      const panes: { id: string; own?: boolean }[] = tabs.flatMap(({ panes }: { panes: object[] }) => panes)
      return panes.find(({ own }) => own)?.id
    }
    // Written under a hidden name and then moved, so that the wait for the file cannot end on a
    // half-written one.
    const tell = (file: string) => `env | grep -E '^(QUILFEN_PANE|TMUX)' > .${file}; mv .${file} ${file}\r`

    onTestFinished(() => void execFileSync('tmux', ['-S', socket, 'kill-server']))
    await first.type(`tmux -S ${socket} new -s one\r`)
    await first.type(tell('one'))
    expect(await shownIn('one')).toBe(first.paneId)
    await second.type(`tmux -S ${socket} new -s two\r`)
    await second.type(tell('two'))
    // The server was started from the first pane, so this answer has to come from the client that
    // shows the session.
    expect(await shownIn('two')).toBe(second.paneId)
    expect(await shownIn('one')).toBe(first.paneId)

    // A window over those of the session shows another one.
    await first.type(`tmux display-popup -E 'tmux attach -t two'\r`)
    await second.type('tmux detach\r')
    await expect.poll(() => shownIn('two')).toBe(first.paneId)
    await first.type('tmux detach\r')
    // With no client left the call fails; `catch(String)` makes its error a text that the poll can
    // compare.
    await expect.poll(() => shownIn('two').catch(String)).toContain('in tmux')
  },
)
