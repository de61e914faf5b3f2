// Measures the longest task of the page while it opens and searches large files, in ms of processor time, which tells
// more than the clock on a busy machine: node tests/benchmarks/previews.mjs [rounds].
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, note } from './bench.mjs'

/**
 * The last row is number 199,999, and the searches look for it, so they have to go through the
 * whole file.
 */
const ROWS = 200_000
const ROUNDS = Number(process.argv[2] ?? 3)
const FILES = {
  csv: ['id,name,text', ...numbered(ROWS, row => `${row},name ${row},text of row ${row}`)].join('\n'),
  json: JSON.stringify(numbered(ROWS, id => ({ id, name: `name ${id}`, price: id / 4 }))),
  md: numbered(500, page => `## Page ${page}\n\nSome *words* and \`code\`.\n\n- one\n- two\n`).join('\n'),
}

// The application is built before it starts. The drivers are TypeScript, so they are built too and
// imported from where `buildProgram` puts them.
await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const { connectProtocol } = await import(await buildProgram('tests/driver/connect-protocol.ts'))
const app = await startApp({ program: join(root, 'dist/app/core/start.js') })
try {
  const project = join(app.home, 'project')
  mkdirSync(project)
  for (const [type, content] of Object.entries(FILES)) {
    // Every round gets files of its own, so none opens a file that an earlier round has already
    // shown.
    for (let round = 0; round < ROUNDS; round++) writeFileSync(join(project, `${round}.${type}`), content)
  }
  const window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(project)}, 'Project')`)
  await window.evaluate(`quilfen.getAppPreferences().then(preferences =>
    quilfen.setAppPreferences({ ...preferences, documentViewMode: 'preview' }))`)
  await window.click('.workspace-row', 'Project')
  // Tracing goes over a second connection, to the browser itself and not to the page. Its address
  // is in a file that Chromium writes, so the application must be running by now.
  const { browser } = await connectProtocol(debuggingAddress(app.home))
  // The click puts the focus into the preview, so that Ctrl+F opens its find bar. Typing waits
  // until the input has the focus, or the first letters could go elsewhere.
  const find = async (query, found) => {
    await window.click('.structured-data-scroll')
    await window.press('Control+KeyF')
    await window.waitFor('.find-bar input:focus')
    await window.type(query)
    await window.waitFor('.find-bar output', found)
  }
  const open = async (name, selector, text) => {
    await window.click('.file-row', name)
    await window.waitFor(selector, text)
  }
  for (let round = 0; round < ROUNDS; round++) {
    const measure = async (name, work) => note(name, await longestTask(browser, work))
    await measure('200,000 rows open', () => open(`${round}.csv`, '.structured-csv-row', 'name 1'))
    // The last row holds the number three times, as id, in the name and in the text, hence `1 /
    // 3`. The JSON search includes the word `name` and so finds one place.
    await measure('200,000 rows are searched', () => find('199999', '1 / 3'))
    await measure('200,000 objects open', () => open(`${round}.json`, '.structured-json-row', 'Array'))
    await measure('200,000 objects are searched', () => find('name 199999', '1 / 1'))
    await measure('500 headings open', async () => {
      await open(`${round}.md`, '.markdown h2', 'Page 1')
      await window.waitUntil(`document.querySelectorAll('.markdown h2').length === 500`)
    })
  }
} finally {
  await app.stop()
}
await finish()

function numbered(count, make) {
  return Array.from({ length: count }, (_, index) => make(index))
}

function debuggingAddress(home) {
  const file = join(home, '.config/Quilfen Terminal/Chromium/DevToolsActivePort')
  const [port, path] = readFileSync(file, 'utf8').split('\n')
  return `ws://127.0.0.1:${port}${path}`
}

/**
 * Records a trace while the work runs and answers the longest task on the main thread of a page,
 * in ms of processor time.
 */
async function longestTask(browser, work) {
  const events = []
  const off = browser.on('Tracing.dataCollected', ({ value }) => events.push(...value))
  // The listener is there before tracing ends, so the event cannot be missed. Waiting for it
  // matters because the last events are still delivered after `Tracing.end`.
  const completed = new Promise(resolve => browser.on('Tracing.tracingComplete', resolve))
  const traceConfig = { includedCategories: ['toplevel'] }
  await browser.send('Tracing.start', { traceConfig, transferMode: 'ReportEvents' })
  await work()
  await browser.send('Tracing.end')
  await completed
  off()
  // A thread is known by process and thread number together, as tasks carry only these. The
  // `thread_name` events tell which of them are main threads of pages.
  const threadOf = ({ pid, tid }) => `${pid} ${tid}`
  const pages = events.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  const threads = new Set(pages.map(threadOf))
  const tasks = events.filter(event => event.name.endsWith('RunTask') && threads.has(threadOf(event)))
  // `tdur` is processor time in microseconds, so 48,000 becomes 48 ms. A task without it counts as
  // 0.
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000))
}
