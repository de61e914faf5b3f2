// Measures how soon a clicked file shows, a key in a small and in a large one, and echoes while a definition is sought:
// node tests/benchmarks/documents.mjs [rounds]. Compare only figures of one run.
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, measureEcho, note, terminalInPage } from './bench.mjs'

/**
 * Half and 95% of it serve as indexes, 30 and 57 here, so both must come out whole: 50 would ask
 * for entry 47.5 and get undefined.
 */
const KEYS = 60

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const app = await startApp({ program: join(root, 'dist/app/core/start.js') })
try {
  const project = join(app.home, 'project')
  mkdirSync(project)
  // At about 40 bytes a line, 125,000 lines make the 5 MB named in the figures.
  for (const [name, lines] of Object.entries({ 'small.ts': 100, 'middle.ts': 5000, 'large.ts': 125_000 })) {
    writeFileSync(join(project, name), source(lines))
  }
  // Each line is a word, 980 blanks and a semicolon, 991 bytes with its end. 3000 of them make
  // nearly 3 MB, and the two files the 6 MB of the last figure.
  for (const name of ['hostile.js', 'more.js'])
    writeFileSync(join(project, name), `backtrack${' '.repeat(980)};\n`.repeat(3000))
  const window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(project)}, 'Project')`)
  await window.click('.workspace-row', 'Project')
  // Opened once without a note, so that the first figure does not include what only the first
  // document costs.
  await show(window, 'small.ts')
  for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
    note('5,000 lines show, ms', await show(window, 'middle.ts'))
    note('5 MB show, ms', await show(window, 'large.ts'))
    // Types into the document that the line before opened, and closes it again, so each round has
    // to open the files anew.
    const large = await typeAndDiscard(window, 'a key in 5 MB')
    note('100 lines show, ms', await show(window, 'small.ts'))
    note('large to small, medians', large / (await typeAndDiscard(window, 'a key in 100 lines')))
  }
  await seekDefinition(window)
} finally {
  await app.stop()
}
await finish()

/** From the click in the explorer until the frame with the text is drawn. */
async function show(window, name) {
  // The listener is set before the click and takes its time from the event itself. `look` tries
  // again at each frame until a line of this very file is in the page. The `setTimeout` then lets
  // the current frame be drawn before the clock is read.
  await window.evaluate(`addEventListener('click', ({ timeStamp }) => {
    globalThis.shown = new Promise(function look(done) {
      if (!document.querySelector('[data-document-path$="/${name}"] .cm-line')) requestAnimationFrame(() => look(done))
      else setTimeout(() => done(performance.now() - timeStamp))
    })
  }, { capture: true, once: true })`)
  await window.click('.file-row', name)
  return window.evaluate('shown')
}

/** From each key until the frame after it is drawn. */
async function typeAndDiscard(window, name) {
  // `charge3(` stands in the fourth block that `source` writes, near the top of a generated file
  // of any size used here.
  await window.click('.cm-line', 'charge3(')
  await sleep(1000)
  // Assigning `onkeydown` replaces the handler of an earlier call, where a further listener would
  // record each key twice.
  await window.evaluate(`globalThis.times = []
    onkeydown = ({ timeStamp }) => void requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)))`)
  for (let key = 0; key < KEYS; key++) {
    await window.type('x')
    await sleep(60 + Math.random() * 20)
  }
  const times = await window.evaluate('times.toSorted((one, other) => one - other)')
  note(`${name}, median ms`, times[KEYS / 2])
  note(`${name}, 95th percentile ms`, times[KEYS * 0.95])
  // The typed letters are thrown away, so the file on disk stays as it was written for the next
  // round.
  await window.press('Meta+KeyW')
  await window.click('dialog button', 'Close')
  return times[KEYS / 2]
}

/** The keys go through the page, which searches the open file, and the service, which searches the others. */
async function seekDefinition(window) {
  await show(window, 'hostile.js')
  const terminal = await terminalInPage(window, '(await quilfen.getSnapshot()).workspaces[0].sessionTabs[0]')
  await measureEcho('echo when quiet', terminal, keys => keys < 40)

  // The braces keep `x` and `y` out of the page's globals, and the last expression is the block's
  // value. The offsets put the pointer a little way into `backtrack`, the first word of the line.
  const word = await window.evaluate(`{
    const { x, y } = document.querySelector('.cm-line').getBoundingClientRect();
    ({ x: x + 30, y: y + 8 })
  }`)
  const started = performance.now()
  let isOver = false
  // Not awaited, so that the typing goes on beside the search. It stops at the first key after
  // `isOver` turns true.
  const typing = measureEcho('echo while seeking', terminal, () => !isOver)
  await window.holding('Control', async () => {
    for (const type of ['mousePressed', 'mouseReleased']) await window.pointer(type, word)
  })
  while (!isOver) {
    await sleep(200)
    // Without a picker the expression gives undefined, so the loop goes on until the picker says
    // that nothing was found. A look every 200 ms makes the figure below coarse by about that
    // much.
    isOver = await window.evaluate(
      `document.querySelector('.definition-picker')?.innerText.includes('No definition')`,
    )
  }
  note('seeking in 6 MB of hostile lines, ms', performance.now() - started)
  // The echo figures are noted only when the typing ends, which must happen before the app is
  // stopped.
  await typing
}

/** About 40 bytes a line. */
function source(lines) {
  // Five lines with the blank one, hence `lines / 5` below: 100 lines give `charge0` to
  // `charge19`. A number that five does not divide would be rounded down to whole blocks.
  const block = number => `// Charges the card, and tries again when the bank asks.
export function charge${number}(order: Order): number {
  return retry(${number}, () => bank.capture(order.card, 'EUR'))
}

`
  return Array.from({ length: lines / 5 }, (_, number) => block(number)).join('')
}
