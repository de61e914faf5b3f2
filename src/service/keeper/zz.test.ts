/*
 * Prints how long it takes to open a terminal and then to terminate the keeper, for several
 * programs. It asserts nothing, so only an error or the limit of a minute makes it fail.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'vitest'
import { connectKeeper } from './link/connect-keeper'
import { startKeeper } from './start-keeper'
test('x', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'keeper-'))

  // Two plain shells, a plain command, a background child that `nohup` shields from the hang-up
  // signal, and a shell that ignores it along with its children.
  for (const [program, words] of [['/bin/bash', []], ['/bin/zsh', []], ['/bin/sh', ['-c', 'sleep 9']], ['/bin/sh', ['-c', 'nohup sleep 1 & sleep 7']], ['/bin/bash', ['-c', 'trap "" HUP; sleep 100 & sleep 8']]] as const) {
    await startKeeper(join(folder, 'k.sock'))
    const link = await connectKeeper(join(folder, 'k.sock'))
    const s0 = performance.now()
    await link.open({ paneId: 'p', folder, environment: { HOME: folder, PATH: process.env.PATH!, PS1: '$ ', HISTCONTROL: 'ignoreboth' }, rows: 25, columns: 80, scrollbackLines: 1000, terminalId: 't', program, arguments: [...words] })
    const s1 = performance.now()
    await new Promise(r => setTimeout(r, 600))
    const s = performance.now(); await link.terminate(); console.log(program, words, (s1 - s0).toFixed(1), 'gone after', performance.now() - s)
  }
}, 60000)
