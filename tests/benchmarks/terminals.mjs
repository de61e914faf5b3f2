// Measures terminals from the client through service and keeper to the program and back, and tmux doing the same:
// node tests/benchmarks/terminals.mjs [rounds]. Compare only figures of one run.
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import * as pty from '@lydell/node-pty'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

const SIZE = { rows: 36, columns: 120 }
const SCROLLBACK_LINES = 10_000
const KEYS = 200

const folder = mkdtempSync('/tmp/terminals-')
for (const name of ['node_modules', 'protocol']) symlinkSync(join(root, name), join(folder, name))
const keeperProgram = await buildProgram('src/service/keeper/run-keeper.ts')
const serviceProgram = await buildProgram('src/service/quilfen-service.ts')
const clientModule = await buildProgram('src/infrastructure/service-client/service-client.ts')
const { createServiceClient } = await import(clientModule)
const log = join(folder, 'log')
writeFileSync(log, colouredLog(100e6))

const figures = {}
for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
  note('cat of 100 MB in tmux, s', await catInTmux())
  note('cat of 100 MB here, s', await withClient(cat))
  await withClient(echo)
  note('ten full terminals in the keeper, MB', await withClient(memory))
}
for (const [name, values] of Object.entries(figures)) {
  console.log(name.padEnd(40), values.map(value => value.toFixed(2).padStart(8)).join(''))
}
// The last shells still write their history.
await sleep(1000)
rmSync(folder, { recursive: true })

function note(name, value) {
  figures[name] = [...(figures[name] ?? []), value]
}

async function withClient(measure) {
  const home = mkdtempSync(join(folder, 'q-'))
  const run = join(home, 'Library/Application Support/QuilfenSSH/run')
  mkdirSync(run, { recursive: true })
  const options = { stdio: 'inherit', env: { ...process.env, HOME: home, SHELL: '/bin/sh', ENV: '' } }
  const keeper = spawn(process.execPath, [keeperProgram, join(run, 'keeper.sock')], options)
  while (!existsSync(join(run, 'keeper.sock'))) await sleep(20)
  const service = spawn(process.execPath, [serviceProgram, 'run'], options)
  const client = await connect(join(run, 'service.sock'))
  try {
    return await measure(client, keeper.pid)
  } finally {
    client.close()
    for (const program of [service, keeper]) {
      program.kill('SIGKILL')
      await once(program, 'exit')
    }
  }
}

async function connect(socketPath) {
  for (;;) {
    const client = createServiceClient(join(root, 'protocol/schema/quilfen/v1/quilfen.proto'), {
      attachmentId: 'a0000000-0000-4000-8000-000000000000',
      deviceId: 'd0000000-0000-4000-8000-000000000000',
    })
    client.on('error', () => {})
    try {
      await client.connect(socketPath, '0.5.70')
      return client
    } catch {
      await sleep(50)
    }
  }
}

/** A terminal in a tab of its own, as a window would show it. */
async function openTerminal(client) {
  const { id: sessionTabId, panes } = await client.createTemporaryTab()
  const paneId = panes[0].id
  const { epoch } = await client.acquireControl(sessionTabId, false)
  await client.resizeTerminals(sessionTabId, epoch, [{ paneId, ...SIZE }])
  await client.subscribeTerminal(paneId)
  const type = text => client.sendInput(paneId, epoch, Buffer.from(text))
  const shown = text =>
    new Promise(resolve => {
      const look = event => {
        const isShown = ({ line }) => line.runs.some(run => run.text.includes(text))
        if (event.kind !== 'terminalFrame' || event.paneId !== paneId || !event.rowPatches.some(isShown))
          return
        client.off('event', look)
        resolve()
      }
      client.on('event', look)
    })
  await Promise.all([shown('ready'), type('echo re""ady\n')])
  return { type, shown }
}

async function cat(client) {
  const { type, shown } = await openTerminal(client)
  const start = performance.now()
  await Promise.all([shown('finished'), type(`cat ${log}; echo fini""shed\n`)])
  return (performance.now() - start) / 1000
}

async function catInTmux() {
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

async function echo(client) {
  const { type, shown } = await openTerminal(client)
  const measure = async name => {
    const times = []
    for (let key = 0; key < KEYS; key++) {
      await sleep(20 + Math.random() * 10)
      const letter = String.fromCharCode(0x4e00 + key)
      const start = performance.now()
      await Promise.all([shown(letter), type(letter)])
      times.push(performance.now() - start)
    }
    times.sort((one, other) => one - other)
    note(`${name}, median ms`, times[KEYS / 2])
    note(`${name}, 95th percentile ms`, times[KEYS * 0.95])
    await type('\u0015')
  }
  await measure('echo when quiet')
  for (let flood = 0; flood < 4; flood++) {
    const terminal = await openTerminal(client)
    await terminal.type('yes\n')
  }
  await sleep(1000)
  await measure('echo beside four yes')
}

async function memory(client, keeperId) {
  for (let terminal = 0; terminal < 10; terminal++) {
    const { type, shown } = await openTerminal(client)
    const line = `\\033[32m%0${SIZE.columns - 20}d\\033[0m%020d\\n`
    const lines = SCROLLBACK_LINES + SIZE.rows
    await Promise.all([
      shown('finished'),
      type(`awk 'BEGIN { for (n = 0; n < ${lines}; n++) printf "${line}", n, n }'; echo fini""shed\n`),
    ])
  }
  await sleep(3000)
  const status = readFileSync(`/proc/${keeperId}/status`, 'utf8')
  return Number(/VmRSS:\s+(\d+)/.exec(status)[1]) / 1024
}

/** Answers the path of the built module. */
async function buildProgram(entry) {
  const name = /([^/]+)\.ts$/.exec(entry)[1]
  await buildNodeProgram(join(root, entry), join(folder, name), ['@lydell/node-pty'])
  return join(folder, name, `${name}.js`)
}

function colouredLog(bytes) {
  const lines = []
  for (let line = 0; line < 10_000; line++) {
    const path = `src/module${line % 17}/part_${(line * 7919) % 1000}.cc.o`
    lines.push(`\x1b[32m[${line}/10000]\x1b[0m Building CXX object \x1b[1m${path}\x1b[0m\n`)
  }
  const part = lines.join('')
  return part.repeat(Math.round(bytes / part.length))
}
