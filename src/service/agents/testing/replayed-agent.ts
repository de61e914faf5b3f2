/*
 * Stands in for a real agent in tests: a small script runs in a terminal of the service while the
 * test decides what it prints. The script connects back over a socket, through which its output
 * comes from the test and the keys it reads go to the test. A test writes the script, types its
 * path into a pane and awaits `started` before it can say anything. What the service makes of it
 * is then read from a snapshot.
 */
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { Agent } from '../../../domain/agents/agent'
import type { TestClient } from '../../testing/test-service'

export const report = (fields: string) => `\x1b]7501;${fields}\x1b\\`
export const title = (text: string) => `\x1b]0;${text}\x07`
/**
 * Clears the screen and starts at its top left corner. No line break follows the last row, so the
 * cursor stays right behind its text.
 */
export const screen = (...rows: string[]) => `\x1b[2J\x1b[H${rows.join('\r\n')}`
/** Codex with a text in its prompt. */
export const codexPrompt = (text: string) => screen('', `› ${text}`)

/** A terminal of its own, with a shell in it. */
export async function openPane(client: TestClient, workspaceId: string, folder: string) {
  const tab = await client.createSessionTab(workspaceId, folder)
  const paneId = tab.panes[0]!.id
  // The epoch is fetched once, and everything typed through the returned function goes out under
  // it.
  const { epoch } = await client.acquireControl(tab.id, false)
  return { paneId, type: (keys: string) => client.sendInput(paneId, epoch, Buffer.from(keys)) }
}

/** Types into a terminal that an agent has opened. */
export async function userAt(client: TestClient, paneId: string) {
  const tabs = (await client.getSnapshot()).workspaces.flatMap(({ sessionTabs }) => sessionTabs)
  // A pane that no tab holds makes the next line throw, so it must be in the snapshot by now.
  const tab = tabs.find(({ panes }) => panes.some(({ id }) => id === paneId))!
  const { epoch } = await client.acquireControl(tab.id, true)
  return (keys: string) => client.sendInput(paneId, epoch, Buffer.from(keys))
}

/**
 * Takes a new snapshot at each call, so it can be polled. A pane that is in no tab gives
 * undefined.
 */
export async function agentOf(client: TestClient, paneId: string): Promise<Agent | null | undefined> {
  const tabs = (await client.getSnapshot()).workspaces.flatMap(({ sessionTabs }) => sessionTabs)
  return tabs.flatMap(({ panes }) => panes).find(({ id }) => id === paneId)?.agent
}

/**
 * Writes a program with an agent's name. Once somebody has started it, it prints whatever the test has it say, and
 * keeps what it reads.
 */
export function writeReplayedAgent(home: string, name: string) {
  // The name is short because the path of a Unix socket may have only about a hundred bytes, and
  // random so that several agents fit in one home.
  const socketPath = join(home, `${randomUUID().slice(0, 8)}.sock`)
  const path = join(home, name)
  // The process id goes first, on a line of its own, before any key can. Raw mode hands over each
  // key at once and without an echo.
  const program = `#!/usr/bin/env node
const test = require('node:net').connect(${JSON.stringify(socketPath)})
test.write(process.pid + '\\n')
process.stdin.setRawMode(true).pipe(test).pipe(process.stdout)
test.on('close', () => process.exit())
`
  writeFileSync(path, program, { mode: 0o755 })
  const server = createServer().listen(socketPath)
  onTestFinished(() => void server.close())
  // Takes the first connection and no later one, so a second start of the same script would get no
  // answers.
  const started = once(server, 'connection').then(async ([socket]: Socket[]) => {
    let heard = ''
    socket!
      .setEncoding('utf8')
      .on('data', data => (heard += data))
      .on('error', () => {})
    // The process id below is parsed at once, so its line must have come. From '4711\nabc', it is
    // 4711, and `heard()` gives 'abc'.
    await once(socket!, 'data')
    return {
      processId: Number.parseInt(heard, 10),
      say: (output: string) => void socket!.write(output),
      heard: () => heard.slice(heard.indexOf('\n') + 1),
      // The script exits when its end of the socket closes.
      exit: () => void socket!.end(),
    }
  })
  return { path, started }
}
