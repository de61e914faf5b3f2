// Measures terminals from the client through service and keeper to the program and back, and tmux doing the same:
// node tests/benchmarks/terminals.mjs [rounds]. Compare only figures of one run.
import { spawnSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import * as pty from '@lydell/node-pty'
import { finish, folder, measureEcho, note, openTerminal, SIZE, withClient } from './bench.mjs'

const SCROLLBACK_LINES = 10_000

const log = join(folder, 'log')
// Both files are written once, before the first round, so that making them is not timed.
writeFileSync(log, colouredLog(100e6))
const wide = join(folder, 'wide')
// One line takes about 77 bytes in UTF-8, so 250,000 of them make a little over 19 MB.
writeFileSync(wide, '终端里的宽字符和表情 👍🏽 👩‍💻 🇩🇪 ❤️ a\u0301e\u0308io\n'.repeat(250_000))

for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
  note('cat of 100 MB in tmux, s', await catInTmux(log))
  note('cat of 100 MB here, s', await withClient(client => cat(client, log)))
  note('20 MB of emoji and Chinese in tmux, s', await catInTmux(wide))
  note('20 MB of emoji and Chinese here, s', await withClient(client => cat(client, wide)))
  await withClient(echo)
  await withClient(echoInCrowd)
  note('ten full terminals in the keeper, MB', await withClient(memory))
}
await finish()

async function cat(client, file) {
  const { type, shown } = await openTerminal(client)
  const start = performance.now()
  // The shell joins fini""shed into finished. The terminal also shows the typed command, which
  // lacks the whole word, so the wait ends with the output and not with the echo of the command.
  await Promise.all([shown('finished'), type(`cat ${file}; echo fini""shed\n`)])
  return (performance.now() - start) / 1000
}

async function catInTmux(file) {
  // A socket of its own and an empty configuration keep the user's tmux server and settings out of
  // the measurement, and let kill-server end just this one.
  const words = ['-S', join(folder, 'tmux.sock'), '-f', '/dev/null']
  const client = pty.spawn('tmux', [...words, 'new-session', 'sh'], { cols: SIZE.columns, rows: SIZE.rows })
  await sleep(500)
  const start = performance.now()
  await new Promise(resolve => {
    client.onData(data => data.includes('finished') && resolve())
    client.write(`cat ${file}; echo fini""shed\r`)
  })
  const seconds = (performance.now() - start) / 1000
  spawnSync('tmux', [...words, 'kill-server'])
  return seconds
}

async function echo(client) {
  const typedInto = await openTerminal(client)
  await measureEcho('echo when quiet', typedInto)
  for (let flood = 0; flood < 4; flood++) {
    const terminal = await openTerminal(client)
    await terminal.type('yes\n')
  }
  await sleep(1000)
  await measureEcho('echo beside four yes', typedInto)
}

/** Beside programs that compute and print, each in a terminal that nobody sees. */
async function echoInCrowd(client) {
  const typedInto = await openTerminal(client)
  for (let other = 0; other < 59; other++) {
    const { type, paneId } = await openTerminal(client)
    // Unsubscribing comes before the program starts, so its output is made and kept without being
    // sent to this client.
    await client.unsubscribeTerminal(paneId)
    await type(`awk 'BEGIN { for (;;) if (++n % 100000 == 0) print "Building object", n }'\n`)
  }
  await sleep(1000)
  await measureEcho('echo beside 59 that build', typedInto)
}

async function memory(client, { keeperId }) {
  for (let terminal = 0; terminal < 10; terminal++) {
    const { type, shown } = await openTerminal(client)
    // The two padded numbers fill a row exactly: with 120 columns they take 100 and 20. The
    // doubled backslashes leave the escapes for awk to read.
    const line = `\\033[32m%0${SIZE.columns - 20}d\\033[0m%020d\\n`
    // Enough rows to fill the scrollback and the visible screen as well.
    const lines = SCROLLBACK_LINES + SIZE.rows
    await Promise.all([
      shown('finished'),
      type(`awk 'BEGIN { for (n = 0; n < ${lines}; n++) printf "${line}", n, n }'; echo fini""shed\n`),
    ])
  }
  await sleep(3000)
  const status = readFileSync(`/proc/${keeperId}/status`, 'utf8')
  // The kernel gives VmRSS in kB, so dividing by 1024 gives megabytes.
  return Number(/VmRSS:\s+(\d+)/.exec(status)[1]) / 1024
}

/**
 * Makes 10,000 different lines and repeats them. They are plain ASCII, so length in characters
 * equals bytes, and rounding to whole copies leaves the size near the one asked for.
 */
function colouredLog(bytes) {
  const lines = []
  for (let line = 0; line < 10_000; line++) {
    const path = `src/module${line % 17}/part_${(line * 7919) % 1000}.cc.o`
    lines.push(`\x1b[32m[${line}/10000]\x1b[0m Building CXX object \x1b[1m${path}\x1b[0m\n`)
  }
  const part = lines.join('')
  return part.repeat(Math.round(bytes / part.length))
}
