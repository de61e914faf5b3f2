// Measures what an agent's look at a page costs, beside reading the place and style of each element once:
// node tests/benchmarks/agent-view.mjs [rounds]. Compare only figures of one run.
import { execFileSync } from 'node:child_process'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildProgram, finish, folder, note } from './bench.mjs'

/**
 * Each size must be a multiple of ten, because the server divides it by the ten elements of a
 * card: 5000 gives 500 cards.
 */
const SIZES = [5000, 100_000]

const program = join(folder, 'shell-test')
execFileSync(process.execPath, [fileURLToPath(new URL('../shell/app/build.mjs', import.meta.url)), program])
const { startApp } = await import(await buildProgram('tests/driver.ts'))

/** Ten elements each. */
const card = index => `<article class="card"><h3>Card ${index}</h3><p>Some <b>words</b> about <i>it</i></p>
  <ul><li><a href="/${index}">Open ${index}</a></li><li><button>Keep</button></li></ul></article>`
/**
 * The path is the number of elements wanted. A path that is no number, such as `/favicon.ico`,
 * gives NaN, which `cards || 0` turns into a page without cards.
 */
const server = createServer((request, response) => {
  response.setHeader('content-type', 'text/html')
  const cards = Number(request.url.slice(1)) / 10
  response.end(`<!doctype html>${Array.from({ length: cards || 0 }, (_, index) => card(index)).join('')}`)
})
await new Promise(resolve => server.listen(0, '127.0.0.1', resolve))

const app = await startApp({ program: join(program, 'core/core.js') })
try {
  const window = await app.mainWindow()
  // The words are written into the expression as JSON, so only values that survive
  // `JSON.stringify` can be passed.
  const call = (...words) =>
    window.evaluate(`pageShell.ask('shell', ${words.map(word => JSON.stringify(word)).join()})`)
  const id = await call('openSite', 'persist:measured')
  await call('site', id, 'place', { x: 0, y: 60, width: 900, height: 600 })
  await call('site', id, 'show', true)
  for (const size of SIZES) {
    await call('site', id, 'load', `http://127.0.0.1:${server.address().port}/${size}`)
    const page = await app.embedded('webview')
    const ask = (method, params) => call('toolsOf', id, 'send', method, params)
    // Sent for each page before its first reading. With `threadTicks` the times count the thread's
    // own work, not the time it waits for a processor.
    await ask('Performance.enable', { timeDomain: 'threadTicks' })
    /** What the page's thread has worked, however busy the computer is. */
    const workedMs = async () => {
      // `ThreadTime` is in seconds, so a reading of 0.25 becomes 250 ms.
      const { metrics } = await ask('Performance.getMetrics', {})
      return 1000 * metrics.find(({ name }) => name === 'ThreadTime').value
    }
    const measure = async (name, work) => {
      // The clock starts before the first reading of the metrics and is read again after the
      // second, so the plain `ms` figure includes both round trips. The `ms of work` figure is the
      // difference of the two readings.
      const [started, before] = [performance.now(), await workedMs()]
      await work()
      note(`${size} elements, ${name}, ms of work`, (await workedMs()) - before)
      note(`${size} elements, ${name}, ms`, performance.now() - started)
    }
    // Both ways of looking alternate within a round, so a slow spell of the computer touches them
    // alike.
    for (let round = 0; round < Number(process.argv[2] ?? 7); round++) {
      await measure('read once', () =>
        page.evaluate(`for (const element of document.querySelectorAll('*')) {
          element.getBoundingClientRect().width + getComputedStyle(element).cursor
        }`),
      )
      for (const action of ['overview', 'collect']) {
        await measure(action, () => call('evaluate', id, { action }))
      }
    }
  }
} finally {
  await app.stop()
  server.close()
}
await finish()
