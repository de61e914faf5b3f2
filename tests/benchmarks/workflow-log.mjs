// Measures a key beside the growing log of an agent's step, a short one and one of 5 million characters:
// node tests/benchmarks/workflow-log.mjs [rounds]. Compare only figures of one run.
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, note } from './bench.mjs'

const KEYS = 60

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const app = await startApp({
  program: join(root, 'dist/app/core/start.js'),
  // Puts a bin folder of the test's home first on the path, so that the command claude finds the
  // script that pressBeside writes there.
  prepare(home) {
    mkdirSync(join(home, 'bin'))
    writeFileSync(join(home, '.profile'), 'PATH=~/bin:$PATH\n')
  },
})
try {
  const window = await connectedWindow(app)
  const definition = {
    name: 'log',
    source: 'version: 1\nnodes:\n  a:\n    agent: {prompt: x}\n',
    create: true,
  }
  await window.evaluate(`quilfen.workflow('save', ${JSON.stringify(definition)})`)
  await window.click('.rail-nav-item', 'Workflows')
  for (let round = 0; round < Number(process.argv[2] ?? 3); round++) {
    // The two logs are measured one after the other in the same round, and the ratio of their
    // medians is noted.
    const short = await pressBeside(window, 'a short log', 20)
    note('long to short, medians', (await pressBeside(window, 'a long log', 20_000)) / short)
  }
} finally {
  await app.stop()
}
await finish()

/** From each key until the frame after it is drawn. */
async function pressBeside(window, name, lines) {
  // Written anew for each run, since the number of lines is part of the script itself.
  writeFileSync(join(app.home, 'bin/claude'), agent(lines), { mode: 0o755 })
  await window.click('.workflows-entry', 'log')
  await window.click('.primary-button', 'Run now')
  // The line with /later comes after the first burst, so once it stands last in the log, the whole
  // burst has been drawn.
  await window.waitUntil(
    `document.querySelector('.workflow-log-stretch:last-child > :last-child')?.textContent.includes('/later') === true`,
  )
  await window.click('.workflow-log')
  // The timeout inside the frame's callback runs after that frame has been drawn. An event's
  // timeStamp and performance.now share one clock, so their difference is the delay. Running this
  // again empties the list and replaces the handler.
  await window.evaluate(`globalThis.times = []
    onkeydown = ({ timeStamp }) => void requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)))`)
  for (let key = 0; key < KEYS; key++) {
    await window.press(key % 2 ? 'PageDown' : 'PageUp')
    // The random part keeps the keys from falling into step with the log, which grows every 100
    // ms.
    await sleep(60 + Math.random() * 20)
  }
  const times = await window.evaluate('times.toSorted((one, other) => one - other)')
  // The values come sorted, so index 30 of 60 is the upper middle one.
  note(`a key beside ${name}, median ms`, times[KEYS / 2])
  await window.click('button', 'Cancel')
  await window.waitFor('.workflow-run-status', 'Cancelled')
  return times[KEYS / 2]
}

/** Reports as Claude Code does: much at first, then a little at a time. */
function agent(lines) {
  return `#!/usr/bin/env node
const report = file => JSON.stringify({
  type: 'assistant',
  message: { content: [{ type: 'tool_use', name: 'Read', input: { file, reason: 'x'.repeat(120) } }] },
}) + '\\n'
process.stdout.write(Array.from({ length: ${lines} }, (_, line) => report('/' + line)).join(''))
setInterval(() => process.stdout.write(report('/later')), 100)
`
}
