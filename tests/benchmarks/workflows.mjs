// Measures typing, the client's probe and the list of workflows while a step prints 1 GB, and with 500 workflows and
// 10,000 kept runs: node tests/benchmarks/workflows.mjs [rounds]. Compare only figures of one run.
import { randomUUID } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { finish, measureEcho, note, openTerminal, withClient } from './bench.mjs'

const WORKFLOWS = 500
const RUNS = 10_000
/**
 * The step's shell command ends by itself after 1,000,000,000 bytes.
 */
const PRINTING = 'nodes: { a: { shell: "yes 0123456789abcdefghijklmnopqrstuvwxyz | head -c 1000000000" } }'

for (let round = 0; round < Number(process.argv[2] ?? 3); round++) await withClient(measure)
await finish()

async function measure(client, { home, restart }) {
  const terminal = await openTerminal(client)
  // The callback gets the number of keys so far, which ends this measurement at 40.
  await measureEcho('echo when quiet', terminal, keys => keys < 40)
  await client.workflow('save', { name: 'big', source: PRINTING, create: true })
  const { id } = await client.workflow('run_start', { name: 'big' })
  let isDone = false
  // Runs beside the step until isDone is set below, and is awaited after that.
  const typing = measureEcho('echo while a step prints', terminal, () => !isDone)
  await watchAnswers('while a step prints', client, async () => {
    while (!(await client.workflow('run_get', { runId: id })).finishedAt) await sleep(20)
  })
  isDone = true
  await typing

  // The files are written straight into the service's folder, and the restart has it read them.
  // The folders have to exist already, since neither writeFileSync nor this use of mkdirSync
  // creates missing parents.
  writeMany(join(home, 'Library/Application Support/QuilfenSSH/workflows'))
  let later = await restart()
  await watchAnswers('at the start with many', later, () => later.workflow('list'))
  await sleep(2000)
  later = await restart()
  await watchAnswers('at the next start', later, () => later.workflow('list'))
  await watchAnswers('with many', later, () => sleep(2000))
}

/** The slowest answers until `work` is done. */
async function watchAnswers(when, client, work) {
  let isDone = false
  const ask = async (name, request) => {
    let slowest = 0
    // Asks at least once, even if the work is over at once, so there is a figure to note. The last
    // request may end after the work has.
    do {
      const start = performance.now()
      await request()
      slowest = Math.max(slowest, performance.now() - start)
      await sleep(10)
    } while (!isDone)
    note(`slowest ${name} ${when}, ms`, slowest)
  }
  // Both loops start before the work does, and each waits for its own answer, so a slow list does
  // not hold back the probe.
  const asking = [ask('probe', () => client.getServiceSettings()), ask('list', () => client.workflow('list'))]
  await work()
  isDone = true
  await Promise.all(asking)
}

function writeMany(folder) {
  const now = new Date().toISOString()
  const states = {}
  for (let index = 0; index < WORKFLOWS; index++) {
    // The hour is the index modulo 24, so w25 runs at 1 o'clock. The backslash keeps JavaScript
    // from filling in the braces, which belong to the workflow.
    const approvedSource = `schedule: "0 ${index % 24} * * *"\nnodes: { a: { shell: ls }, b: { needs: a, shell: "echo \${{ inputs.a }}" } }\n`
    writeFileSync(join(folder, `definitions/w${index}.yaml`), approvedSource)
    // The same text stands in the definition's file and here as the approved one.
    states[`w${index}`] = { approvedSource, enabled: true, countedUntil: now }
  }
  writeFileSync(join(folder, '../state/workflows.json'), JSON.stringify(states))
  const node = { status: 'success', attempts: 1, exitCode: 0, startedAt: now, finishedAt: now }
  for (let index = 0; index < RUNS; index++) {
    const id = randomUUID()
    // 10,000 runs over 500 workflows give each workflow 20. Their retention of 1e9 ms is about 11
    // and a half days, so runs dated now are far from running out.
    const run = {
      id,
      workflow: `w${index % WORKFLOWS}`,
      status: 'success',
      trigger: 'schedule',
      origin: 'ui',
      createdAt: now,
      finishedAt: now,
      revision: '',
      only: [],
      params: {},
      graph: [],
      nodes: ['a', 'b'].map(name => ({ id: name, ...node })),
      needsAttention: false,
      retentionMs: 1e9,
    }
    mkdirSync(join(folder, 'runs', id))
    writeFileSync(join(folder, 'runs', id, 'run.json'), JSON.stringify(run))
  }
}
