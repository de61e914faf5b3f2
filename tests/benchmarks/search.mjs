// Measures how soon the list of the search follows a key, among few and many conversations:
// node tests/benchmarks/search.mjs [rounds]. Compare only figures of one run.
import { join } from 'node:path'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, note } from './bench.mjs'

const WORDS = 'fix the flaky checkout tests retry failed card payments upgrade database move cart to server'

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const app = await startApp({ program: join(root, 'dist/app/core/start.js') })
try {
  const window = await connectedWindow(app)
  await window.evaluate('quilfen.getBrowserSearchSuggestions = async () => []')
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(app.home)}, 'Home')`)
  await window.click('.workspace-row', 'Home')
  for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
    const few = await typeAmong(window, 50)
    const many = await typeAmong(window, 5000)
    const tenfold = await typeAmong(window, 50_000)
    note('5,000 to 50', many / few)
    note('50,000 to 5,000', tenfold / many)
  }
} finally {
  await app.stop()
}
await finish()

/** From each key until the page has the new list, which may take one frame. Answers the median. */
async function typeAmong(window, count) {
  await window.evaluate(`quilfen.listAgentHistory = async () => {
    const words = '${WORDS}'.split(' ')
    const some = seed => Array.from({ length: 5 }, (_, at) => words[(seed * (at + 3)) % words.length]).join(' ')
    const entries = Array.from({ length: ${count} }, (_, index) => ({
      provider: 'claude', sessionId: String(index), title: some(index), lastPrompt: some(index + 1).repeat(4),
      lastMessage: some(index + 2).repeat(20), lastActiveAt: new Date(index * 1e6).toISOString(),
      worktreePath: '', worktreeBranch: 'main', workspaceId: '',
    }))
    return { entries, hasMore: false }
  }`)
  // Listings are shared for a second.
  await new Promise(resolve => setTimeout(resolve, 1100))
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-result')
  // React changes the page in a microtask of its own listener, which stands below the window.
  await window.evaluate(`globalThis.times = []
    addEventListener('input', () => (globalThis.startedAt = performance.now()), true)
    oninput = () => queueMicrotask(() => times.push(performance.now() - startedAt))`)
  for (const query of ['retry card', 'fix checkout', 'datab ser']) {
    await window.type(query)
    await window.evaluate('document.activeElement.select()')
  }
  const times = await window.evaluate('times.sort((one, other) => one - other)')
  await window.press('Escape')
  const median = times[Math.floor(times.length / 2)]
  note(`a key among ${count}, median ms`, median)
  note(`a key among ${count}, slowest ms`, times.at(-1))
  return median
}
