// Measures what a key costs in a terminal while the sidebar lists 100,000 untracked files, and at rest:
// node tests/benchmarks/changes.mjs [rounds]. Compare only figures of one run.
import { execFileSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, note } from './bench.mjs'

const REFRESH = '[aria-label="Refresh changes"]'

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const app = await startApp({ program: join(root, 'dist/app/core/start.js') })
try {
  const project = makeRepository(join(app.home, 'project'))
  const window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(project)}, 'Project')`)
  await window.click('.workspace-row', 'Project')
  await window.click('.file-sidebar .word-tabs button', 'Changes')
  await window.click('h3 button', 'Untracked 100000')
  await window.click('.terminal-webgl-canvas')
  // Arms the page for one key: the next keydown starts the wait, and the first terminal frame
  // after it ends it. An event's `timeStamp` and `performance.now()` count from the same origin,
  // so their difference is a duration. Any terminal's frame counts, as the text is not looked at.
  await window.evaluate(`globalThis.echo = () => new Promise(done => addEventListener('keydown', ({ timeStamp }) => {
    const stop = quilfen.onServiceEvent(({ kind }) => {
      if (kind !== 'terminalFrame') return
      stop()
      done(performance.now() - timeStamp)
    })
  }, { capture: true, once: true }))`)
  for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
    const started = performance.now()
    await window.evaluate(`document.querySelector('${REFRESH}').click()`)
    // The button is disabled while the listing runs, so keys are typed until it can be pressed
    // again.
    const busy = await type(window, 'while listing', () =>
      window.evaluate(`document.querySelector('${REFRESH}').disabled`),
    )
    // Read after the last key and its pause of 20 ms, so it can exceed the listing by about that
    // much.
    note('a full refresh, ms', performance.now() - started)
    // As many keys as during the listing, because the slowest of many would not compare fairly
    // with the slowest of few.
    const atRest = await type(window, 'at rest', keys => keys < busy.length)
    note('listing to rest, slowest keys', busy.at(-1) / atRest.at(-1))
  }
} finally {
  await app.stop()
}
await finish()

/** From each key until its echo has reached the page, in ascending order. */
async function type(window, name, goesOn) {
  const times = []
  do {
    // The listener must stand before the key is pressed. `void` keeps `evaluate` from waiting for
    // the promise, which cannot resolve until then; it is fetched by name afterwards.
    await window.evaluate('void (globalThis.echoed = echo())')
    await window.type('x')
    times.push(await window.evaluate('echoed'))
    await sleep(20)
  } while (await goesOn(times.length))
  times.sort((one, other) => one - other)
  note(`a key ${name}, median ms`, times[Math.floor(times.length / 2)])
  note(`a key ${name}, slowest ms`, times.at(-1))
  return times
}

/**
 * Makes 1000 folders of 100 empty files. Nothing is added to the repository, so all 100,000 are
 * untracked, the number that the sidebar's heading is looked up by.
 */
function makeRepository(project) {
  for (let part = 0; part < 1000; part++) {
    const folder = join(project, `packages/part${part}`)
    mkdirSync(folder, { recursive: true })
    for (let file = 0; file < 100; file++) writeFileSync(join(folder, `module${file}.js`), '')
  }
  execFileSync('git', ['init', '-q', project])
  return project
}
