// What the benchmarks share: a service and a keeper of their own, a client of theirs, and a table of figures.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

export const SIZE = { rows: 36, columns: 120 }

export const folder = mkdtempSync('/tmp/bench-')
// Programs are built into folders below this one, and Node looks for packages in the
// `node_modules` of each parent folder, so the link lets them find those of the repository.
for (const name of ['node_modules', 'protocol']) symlinkSync(join(root, name), join(folder, name))
const keeperProgram = await buildProgram('src/service/keeper/run-keeper.ts')
const serviceProgram = await buildProgram('src/service/quilfen-service.ts')
const clientModule = await buildProgram('src/infrastructure/service-client/service-client.ts')
const { createServiceClient } = await import(clientModule)
const { enterTestEnvironment, testEnvironment } = await import(
  await buildProgram('src/service/testing/test-environment.ts')
)
enterTestEnvironment(folder)
/**
 * One row for each name, in the order in which the names were first noted.
 */
const figures = {}

/** Prints the figures and cleans up. */
export async function finish() {
  for (const [name, values] of Object.entries(figures)) {
    console.log(name.padEnd(40), values.map(value => value.toFixed(2).padStart(8)).join(''))
  }
  // The last shells still write their history.
  await sleep(1000)
  rmSync(folder, { recursive: true })
}

/**
 * Adds to the row of that name, so a benchmark that repeats its rounds gets one column for each.
 */
export function note(name, value) {
  figures[name] = [...(figures[name] ?? []), value]
}

/**
 * Starts a keeper and a service in a fresh home, hands `measure` a connected client, and ends both
 * programs even when it throws. `keeperId` and `serviceId` are process ids taken at the start, so
 * `serviceId` no longer holds after a `restart`.
 */
export async function withClient(measure) {
  const home = mkdtempSync(join(folder, 'q-'))
  const run = join(home, 'Library/Application Support/QuilfenSSH/run')
  mkdirSync(run, { recursive: true })
  const options = { stdio: 'inherit', env: { ...testEnvironment(home), SHELL: '/bin/sh' } }
  const keeper = spawn(process.execPath, [keeperProgram, join(run, 'keeper.sock')], options)
  // The service is started only once the keeper's socket is there.
  while (!existsSync(join(run, 'keeper.sock'))) await sleep(20)
  const start = () => spawn(process.execPath, [serviceProgram, 'run'], options)
  let service = start()
  let client = await connect(join(run, 'service.sock'))
  /** Answers a client of the new service. */
  const restart = async () => {
    client.close()
    service.kill()
    await once(service, 'exit')
    service = start()
    client = await connect(join(run, 'service.sock'))
    return client
  }
  try {
    return await measure(client, { home, keeperId: keeper.pid, serviceId: service.pid, restart })
  } finally {
    client.close()
    // Each exit is awaited, so that neither program still writes into the folder when `finish`
    // removes it.
    for (const program of [service, keeper]) {
      program.kill('SIGKILL')
      await once(program, 'exit')
    }
  }
}

/**
 * Tries every 50 ms, with a new client each time, until the service listens.
 */
async function connect(socketPath) {
  for (;;) {
    const client = createServiceClient(join(root, 'protocol/schema/quilfen/v1/quilfen.proto'), {
      attachmentId: 'a0000000-0000-4000-8000-000000000000',
      deviceId: 'd0000000-0000-4000-8000-000000000000',
    })
    // Failed attempts are expected here, and an `error` event that nobody hears would end the
    // process.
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
export async function openTerminal(client) {
  const { id: sessionTabId, panes } = await client.createTemporaryTab()
  const paneId = panes[0].id
  // The resize and all later input carry this epoch, so control has to be acquired first.
  const { epoch } = await client.acquireControl(sessionTabId, false)
  await client.resizeTerminals(sessionTabId, epoch, [{ paneId, ...SIZE }])
  await client.subscribeTerminal(paneId)
  const type = text => client.sendInput(paneId, epoch, Buffer.from(text))
  // Resolves at the first frame of this pane with the text inside a single run. It hears only
  // frames that come after the call, so call it before typing, as `Promise.all([shown(x),
  // type(x)])` does.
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
  // The shell prints `ready`, but the typed line reads `re""ady`, so its mere echo cannot be taken
  // for the answer of a running shell.
  await Promise.all([shown('ready'), type('echo re""ady\n')])
  return { type, shown, paneId }
}

/** Types at a person's pace for as long as `goesOn` says, which is told how many keys there were. */
export async function measureEcho(name, { type, shown }, goesOn = keys => keys < 200) {
  const times = []
  while (goesOn(times.length)) {
    await sleep(20 + Math.random() * 10)
    // A different character for each key, from U+4E00 for the first to U+4EC7 for the 200th, so a
    // row that still shows earlier keys cannot match.
    const letter = String.fromCharCode(0x4e00 + times.length)
    const start = performance.now()
    await Promise.all([shown(letter), type(letter)])
    times.push(performance.now() - start)
  }
  times.sort((one, other) => one - other)
  // Of 200 sorted times these are the entries at 100, 190 and 199.
  note(`${name}, median ms`, times[Math.floor(times.length / 2)])
  note(`${name}, 95th percentile ms`, times[Math.floor(times.length * 0.95)])
  note(`${name}, slowest ms`, times.at(-1))
  // Ctrl+U clears the typed line, so that the shell never runs it.
  await type('\u0015')
}

/** What `measureEcho` needs of the tab's first terminal, by way of the page that may write to it. */
export async function terminalInPage(window, tab) {
  // `tab` is source text that the page evaluates, not a value. The functions stay in the page as
  // globals because the epoch and the event listener live there. `echoed` searches the JSON of any
  // service event, where characters such as those of `measureEcho` stand unescaped.
  await window.evaluate(`(async () => {
    const { id, panes: [pane] } = ${tab}
    const { epoch } = await quilfen.acquireControl(id, true)
    await quilfen.subscribeTerminal(pane.id)
    globalThis.send = text => quilfen.sendInput(pane.id, epoch, new TextEncoder().encode(text))
    globalThis.echoed = text => new Promise(done => {
      const stop = quilfen.onServiceEvent(event => JSON.stringify(event).includes(text) && done(void stop()))
    })
  })()`)
  const call = name => text => window.evaluate(`${name}(${JSON.stringify(text)})`)
  return { type: call('send'), shown: call('echoed') }
}

/** Answers the path of the built module. */
export async function buildProgram(entry) {
  // The file's base name becomes both folder and module: `src/service/quilfen-service.ts` gives
  // `quilfen-service/quilfen-service.js`. Two entries of the same base name would overwrite each
  // other.
  const name = /([^/]+)\.ts$/.exec(entry)[1]
  await buildNodeProgram(join(root, entry), join(folder, name), ['@lydell/node-pty'])
  return join(folder, name, `${name}.js`)
}
