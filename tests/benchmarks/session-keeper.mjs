// Measures the session keeper, and tmux doing the same, on this machine: node tests/benchmarks/session-keeper.mjs
import { spawn, spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import * as pty from '@lydell/node-pty'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

const ROUNDS = 3
const SIZE = { rows: 36, columns: 120 }

const folder = mkdtempSync(join(tmpdir(), 'session-keeper-'))
// The keeper is built outside the repository, where Node would not find `node_modules` without
// this link.
for (const name of ['node_modules', 'protocol']) symlinkSync(join(root, name), join(folder, name))
await buildNodeProgram('src/service/keeper/run-keeper.ts', join(folder, 'keeper'), ['@lydell/node-pty'])
await buildNodeProgram('src/service/keeper/link/connect-keeper.ts', join(folder, 'link'))
const { connectKeeper } = await import(join(folder, 'link/connect-keeper.js'))
const log = join(folder, 'log')
writeFileSync(log, colouredLog(100e6))

for (let round = 1; round <= ROUNDS; round++) {
  // The values are awaited in the order they stand, so no two measurements overlap. Each use of
  // `withKeeper` starts a new process, so memory is not counted on top of an earlier log.
  const figures = {
    'cat in tmux, s': await catInTmux(),
    'cat in the keeper, s': await withKeeper(catInKeeper),
    ...(await withKeeper(echoTimes)),
    'ten full terminals, MB': await withKeeper(memory),
  }
  for (const [name, value] of Object.entries(figures)) {
    console.log(`round ${round}  ${name.padEnd(32)}${value.toFixed(2)}`)
  }
}
rmSync(folder, { recursive: true })

async function withKeeper(measure) {
  const socket = join(folder, 'keeper.sock')
  const keeper = spawn(process.execPath, [join(folder, 'keeper/run-keeper.js'), socket], {
    stdio: 'inherit',
  })
  let link
  // The keeper needs a moment before it listens. A failed attempt waits 20 ms and gives
  // `undefined`, so the loop tries again.
  while (!link) link = await connectKeeper(socket).catch(() => sleep(20))
  try {
    return await measure(link, keeper.pid)
  } finally {
    // It also runs when a measurement fails, and frees the socket path for the next keeper.
    await link.terminate()
  }
}

/** A shell with one client that asks for every frame at once. `frames` hears them as text, styles and all. */
async function openTerminal(link, terminalId, columns = SIZE.columns) {
  // There is one listener at a time: each call of `shown` replaces the one before. Until the first
  // call, frames are dropped.
  const frames = { heard: () => {} }
  link.onEvent(event => {
    if (event.kind !== 'frame' || event.viewId !== terminalId) return
    // The next frame is asked for before this one is looked at, so the search for text does not
    // hold up the keeper.
    link.ready(terminalId)
    frames.heard(event.frame)
  })
  await link.open({
    paneId: terminalId,
    terminalId,
    program: '/bin/sh',
    arguments: ['-i'],
    folder,
    environment: { PATH: process.env.PATH, PS1: '$ ' },
    rows: SIZE.rows,
    columns,
    scrollbackLines: 10_000,
  })
  await link.openView(terminalId, terminalId)
  const type = text => link.input(terminalId, Buffer.from(text))
  // The text has to stand whole within one frame. Call this before typing, as frames that came
  // earlier are not searched.
  const shown = text =>
    new Promise(resolve => {
      frames.heard = frame => frame.includes(text) && resolve()
    })
  // The shell echoes the command as `re""ady`, which does not contain `ready`. Only the output of
  // `echo` does, so the wait ends when the command has run and not when it is typed.
  await Promise.all([shown('ready'), type('stty -echoctl; echo re""ady\n')])
  return { type, shown }
}

async function catInKeeper(link) {
  const { type, shown } = await openTerminal(link, 'cat')
  const start = performance.now()
  // The time ends with the frame that shows the word, so it includes working through all the
  // output before it.
  await Promise.all([shown('finished'), type(`cat ${log}; echo fini""shed\n`)])
  return (performance.now() - start) / 1000
}

async function catInTmux() {
  // A socket of its own and an empty configuration keep the user's tmux server and settings out of
  // the measurement.
  const words = ['-S', join(folder, 'tmux.sock'), '-f', '/dev/null']
  const client = pty.spawn('tmux', [...words, 'new-session', 'sh'], { cols: SIZE.columns, rows: SIZE.rows })
  await sleep(500)
  const start = performance.now()
  await new Promise(resolve => {
    client.onData(data => data.includes('finished') && resolve())
    client.write(`cat ${log}; echo fini""shed\r`)
  })
  const seconds = (performance.now() - start) / 1000
  spawnSync('tmux', [...words, 'kill-server'])
  return seconds
}

async function echoTimes(link) {
  const { type, shown } = await openTerminal(link, 'echo')
  const median = async () => {
    const times = []
    for (let key = 0; key < 200; key++) {
      // The changing pause of 20 to 30 ms keeps the keys from falling into step with a regular
      // timer.
      await sleep(20 + Math.random() * 10)
      // Every key is a different Chinese character. Earlier ones still stand in the line, so a
      // repeated one would be found in a frame from before its echo.
      const letter = String.fromCharCode(0x4e00 + key)
      const start = performance.now()
      await Promise.all([shown(letter), type(letter)])
      times.push(performance.now() - start)
    }
    // Ctrl+U clears the 200 characters, so the second series starts with an empty line and can use
    // them again.
    await type('\u0015')
    return times.sort((one, other) => one - other)[100]
  }
  const quiet = await median()
  // The four terminals keep printing while the second series types into the first one.
  for (const name of ['1', '2', '3', '4']) {
    const { type: typeThere } = await openTerminal(link, name)
    await typeThere('yes\n')
  }
  await sleep(1000)
  return { 'echo when quiet, ms': quiet, 'echo beside four yes, ms': await median() }
}

async function memory(link, keeperId) {
  for (let name = 0; name < 10; name++) {
    const { type, shown } = await openTerminal(link, String(name))
    // 100 green digits and 20 plain ones fill the 120 columns exactly. The 10,100 lines are more
    // than the 10,000 of scrollback and the 36 rows together, so each terminal is full.
    const line = `\\033[32m%0${SIZE.columns - 20}d\\033[0m%020d`
    await Promise.all([
      shown('finished'),
      type(`awk 'BEGIN { for (n = 0; n < 10100; n++) printf "${line}\\n", n, n }'; echo fini""shed\n`),
    ])
  }
  // The pause lets the keeper settle before its memory is read.
  await sleep(3000)
  const status = readFileSync(`/proc/${keeperId}/status`, 'utf8')
  // The kernel gives `VmRSS` in KiB, so 204,800 becomes 200.
  return Number(/VmRSS:\s+(\d+)/.exec(status)[1]) / 1024
}

function colouredLog(bytes) {
  const lines = []
  for (let line = 0; line < 10_000; line++) {
    // The factor shares no divisor with 1,000, so the part numbers jump about, 0, 919, 838, and
    // repeat only after 1,000 lines.
    const path = `src/module${line % 17}/part_${(line * 7919) % 1000}.cc.o`
    lines.push(`\x1b[32m[${line}/10000]\x1b[0m Building CXX object \x1b[1m${path}\x1b[0m\n`)
  }
  const part = lines.join('')
  // Whole blocks of 10,000 lines are repeated, so the size is only near the one asked for. The
  // text is plain ASCII, so its length is also its number of bytes.
  return part.repeat(Math.round(bytes / part.length))
}
