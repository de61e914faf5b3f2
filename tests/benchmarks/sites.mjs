// Measures how much longer a page takes in a browser pane, behind the proxy, than in a plain tab of Chromium, and what
// a download in either does to a terminal's echo:
// node tests/benchmarks/sites.mjs [rounds]. Compare only figures of one run.
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, measureEcho, note, terminalInPage } from './bench.mjs'

/**
 * Each measured page pulls in this many scripts, so a load makes 61 requests, and a cost that the
 * proxy adds to a single request shows up many times over.
 */
const RESOURCES = 60

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const { connectProtocol } = await import(await buildProgram('tests/driver/connect-protocol.ts'))
const { findChromium } = await import(await buildProgram('src/shell/chromium/find-chromium.ts'))

const piece = Buffer.alloc(1 << 20)
/**
 * Counts bytes as they are handed to a response, so the difference between two readings gives the
 * speed of a download without asking the browser.
 */
let sent = 0
const server = createServer((request, response) => {
  if (request.url === '/endless') {
    // Writes until the socket's buffer is full, which write reports by returning false, and goes
    // on at the next drain. Without that pause the loop would hold the event loop and pile the
    // endless body up in memory.
    const send = () => {
      do sent += piece.length
      while (response.write(piece))
    }
    response.on('drain', send)
    send()
    return
  }
  const isPage = request.url.startsWith('/page')
  // Without no-store the scripts, whose addresses are the same in all rounds, would come from the
  // cache after the first load.
  response.setHeader('cache-control', 'no-store')
  response.setHeader('content-type', isPage ? 'text/html' : 'text/javascript')
  const scripts = Array.from({ length: RESOURCES }, (_, index) => `<script src="/${index}.js"></script>`)
  response.end(isPage ? scripts.join('') : `/* ${'x'.repeat(20_000)} */`)
})
await new Promise(resolve => server.listen(0, '127.0.0.1', resolve))
const origin = `http://127.0.0.1:${server.address().port}`

const app = await startApp({ program: join(root, 'dist/app/core/start.js') })
const plain = await startPlainChromium()
try {
  const window = await connectedWindow(app)
  // These values are put into source text that the window evaluates, so JSON.stringify serves to
  // quote them as literals.
  const id = JSON.stringify(crypto.randomUUID())
  const scope = JSON.stringify({ serviceId: crypto.randomUUID(), browserProfileId: null, local: true })
  const box = JSON.stringify({ x: 300, y: 100, width: 800, height: 600 })
  await window.evaluate(`quilfen.createBrowserView(${id}, 'about:blank', ${box}, ${scope})`)
  await window.evaluate(`quilfen.setBrowserViewVisible(${id}, true)`)
  await sleep(500)
  const times = { plain: [], pane: [] }
  // The two places take turns within a round, so a slow spell of the machine touches both. The
  // round's number in the address makes it a new page.
  for (let round = 0; round < Number(process.argv[2] ?? 15); round++) {
    const url = `${origin}/page${round}`
    times.plain.push(await plain.load(url))
    await window.evaluate(`quilfen.navigateBrowserView(${id}, '${url}')`)
    times.pane.push(await loadTime(await app.embedded('webview')))
  }
  for (const [place, values] of Object.entries(times)) for (const value of values) note(`${place}, ms`, value)
  note('pane to plain, medians', median(times.pane) / median(times.plain))

  // The window takes hold of a new terminal, and would take it from us if we came first.
  await window.evaluate('quilfen.createTemporaryTab()')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('clear\n')
  const terminal = await terminalInPage(window, '(await quilfen.getSnapshot()).temporaryTabs[0]')
  await measureEcho('echo when quiet', terminal)
  for (const [place, page] of Object.entries({ plain: plain.page, pane: await app.embedded('webview') })) {
    // The void keeps evaluate from waiting for a download without end. The controller is left in a
    // global so that a later evaluate can abort it, and the empty loop reads the body so that the
    // stream keeps flowing.
    await page.evaluate(`void fetch('/endless', { signal: (globalThis.ending = new AbortController()).signal })
      .then(async ({ body }) => {
        for await (const _ of body);
      })`)
    const [before, started] = [sent, performance.now()]
    await measureEcho(`echo during a download in ${place}`, terminal)
    // Bytes / 1000 / milliseconds is megabytes per second: 500,000,000 bytes in 2000 ms give 250.
    note('its speed, MB/s', (sent - before) / 1e3 / (performance.now() - started))
    await page.evaluate('ending.abort()')
  }
} finally {
  await plain.stop()
  await app.stop()
  server.close()
}
await finish()

/**
 * The browser's own record of the navigation holds 0 until the load event has ended, so the page
 * is polled until then. The figure counts from the start of the navigation, and the 5 ms between
 * looks do not add to it.
 */
function loadTime(page) {
  return page.evaluate(`new Promise(function look(done) {
    const { loadEventEnd } = performance.getEntriesByType('navigation')[0]
    if (loadEventEnd > 0) done(loadEventEnd)
    else setTimeout(look, 5, done)
  })`)
}

/**
 * Sorts a copy. With 15 values it takes index 7, the middle one; with an even count the upper of
 * the two middle ones.
 */
function median(values) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]
}

async function startPlainChromium() {
  const folder = mkdtempSync(join(tmpdir(), 'quillfen-plain-'))
  // Port 0 lets Chromium choose a free port, which it writes into its profile folder.
  const flags = ['--headless=new', '--remote-debugging-port=0', `--user-data-dir=${folder}`, '--no-first-run']
  if (process.getuid() === 0) flags.push('--no-sandbox')
  const child = spawn(findChromium(), flags, { stdio: 'ignore' })
  const portFile = join(folder, 'DevToolsActivePort')
  // The file can exist before it is fully written. The line break shows that the port in its first
  // line is complete.
  while (!existsSync(portFile) || !readFileSync(portFile, 'utf8').includes('\n')) await sleep(20)
  const [port, path] = readFileSync(portFile, 'utf8').split('\n')
  const protocol = await connectProtocol(`ws://127.0.0.1:${port}${path}`)
  const { targetId } = await protocol.browser.send('Target.createTarget', { url: 'about:blank' })
  const { sessionId } = await protocol.browser.send('Target.attachToTarget', { targetId, flatten: true })
  const session = protocol.session(sessionId)
  const page = {
    async evaluate(expression) {
      const options = { expression, awaitPromise: true, returnByValue: true }
      return (await session.send('Runtime.evaluate', options)).result.value
    },
  }
  return {
    page,
    async load(url) {
      await session.send('Page.navigate', { url })
      return loadTime(page)
    },
    // The listener is set before the browser is told to close, so a quick exit is not missed. The
    // folder goes last, since Chromium writes to it until it ends.
    async stop() {
      const ended = new Promise(resolve => child.on('exit', resolve))
      protocol.browser.send('Browser.close')
      await ended
      rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
    },
  }
}
