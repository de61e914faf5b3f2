/*
 * Lets twelve callers at once compete for one socket path, first with a dead socket file in the
 * way and then with none.
 */
import { mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { answers, listenAlone } from './listen-alone'
import { listenOn } from './listen-on'

test('of many that find a dead socket one listens, and its end lets the next one in', async () => {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const path = join(folder, 'a.sock')
  const dead = await listenOn(path)
  // Closing a server removes the file at its path. Moved aside meanwhile, the file survives and is
  // left with nobody listening.
  renameSync(path, `${path}.kept`)
  await new Promise(resolve => dead.close(resolve))
  renameSync(`${path}.kept`, path)

  for (let round = 0; round < 3; round++) {
    const servers = await Promise.all(Array.from({ length: 12 }, () => listenAlone(path)))
    const listening = servers.filter(server => server !== undefined)
    expect(listening).toHaveLength(1)
    expect(await answers(path)).toBe(true)
    // The sockets by which the callers took turns must be gone too.
    expect(readdirSync(folder)).toEqual(['a.sock'])
    await new Promise(resolve => listening[0]!.close(resolve))
  }
})
