// Measures how soon a client has an agent's new state, beside the echo of a key, and what idle agents cost:
// node tests/benchmarks/agents.mjs. Compare only figures of one run.
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { finish, folder, measureEcho, note, openTerminal, withClient } from './bench.mjs'

const IDLE_SECONDS = 10

// It reports every line that it reads as its state.
const agent = join(folder, 'claude')
writeFileSync(agent, `#!/bin/sh\nwhile read state; do printf '\\033]7501;state=%s\\a' $state; done\n`, {
  mode: 0o755,
})

await withClient(async (client, { keeperId, serviceId }) => {
  await measureEcho('echo', await openTerminal(client))
  const terminals = []
  for (let count = 0; count < 10; count++) terminals.push(await openTerminal(client))
  for (const { type } of terminals) await type(`${agent}\nidle\n`)
  await sleep(4000)

  const ticksBefore = ticksOf(keeperId) + ticksOf(serviceId)
  await sleep(IDLE_SECONDS * 1000)
  note('ten idle agents, % of a core', (ticksOf(keeperId) + ticksOf(serviceId) - ticksBefore) / IDLE_SECONDS)

  for (const state of ['working', 'blocked', 'working', 'done', 'working', 'error']) {
    const start = performance.now()
    await Promise.all([nextSnapshot(client), terminals[0].type(`${state}\n`)])
    note('from a report to the snapshot, ms', performance.now() - start)
    await sleep(200)
  }
})
await finish()

function nextSnapshot(client) {
  return new Promise(resolve => {
    const hear = ({ kind }) => {
      if (kind !== 'stateChanged') return
      client.off('event', hear)
      resolve(client.getSnapshot())
    }
    client.on('event', hear)
  })
}

/** A tick is a hundredth of a second. */
function ticksOf(processId) {
  const columns = readFileSync(`/proc/${processId}/stat`, 'utf8').split(') ')[1].split(' ')
  return Number(columns[11]) + Number(columns[12])
}
