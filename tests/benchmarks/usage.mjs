// Measures the first usage scan of 1 GB of transcripts beside a plain search through them, the scans after it, also
// after a restart of the service, and typing meanwhile: node tests/benchmarks/usage.mjs [rounds]. Compare only figures
// of one run.
import { execSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { appendFileSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { root } from '../../scripts/root.mjs'
import { finish, measureEcho, note, openTerminal, withClient } from './bench.mjs'

const FILES = 2000
/**
 * 2000 files of at least this size make the 1 GB.
 */
const FILE_BYTES = 500_000

const sample = readFileSync(join(root, 'src/service/agent-history/testing/claude.jsonl'), 'utf8')
const now = new Date().toISOString()
let count = 0

for (let round = 0; round < Number(process.argv[2] ?? 3); round++) await withClient(scan)
await finish()

async function scan(client, { home, serviceId, restart }) {
  const folder = join(home, '.claude/projects/-project')
  mkdirSync(folder, { recursive: true })
  const paths = Array.from({ length: FILES }, () => join(folder, `${randomUUID()}.jsonl`))
  for (const path of paths) writeFileSync(path, transcript())
  const search = () => execSync(`cat ${folder}/*.jsonl | grep -c usage`)
  // The first search is not timed. It brings the files into the system's cache, so that the timed
  // search and the scan after it both read from memory.
  search()
  const searchMs = await time(search)
  note('cat | grep -c usage, ms', searchMs)

  const terminal = await openTerminal(client)
  await measureEcho('echo when quiet', terminal, keys => keys < 40)
  let isScanned = false
  // The typing is started but not awaited, so it runs beside the scan until isScanned is set.
  const typing = measureEcho('echo meanwhile', terminal, () => !isScanned)
  const before = residentMegabytes(serviceId)
  let most = before
  // The peak is sampled every 20 ms, so a shorter one can be missed.
  const watch = setInterval(() => {
    most = Math.max(most, residentMegabytes(serviceId))
  }, 20)
  const scanMs = await time(() => untilScanned(client))
  clearInterval(watch)
  isScanned = true
  await typing
  note('first scan, ms', scanMs)
  note('first scan, times the search', scanMs / searchMs)
  note('memory that the scan takes, MB', most - before)

  // One file of the 2000 grows by about 500 kB, so the next snapshot has little that is new to
  // read.
  appendFileSync(paths[0], transcript())
  note('next snapshot, ms', await time(() => client.getUsageSnapshot(30)))
  const later = await restart()
  note('first snapshot after a restart, ms', await time(() => untilScanned(later)))
  rmSync(folder, { recursive: true })
}

/** Each answer has an id of its own. */
function transcript() {
  let text = ''
  while (text.length < FILE_BYTES) {
    // The sample's times become the time of this run, and its ids get the number of the copy:
    // msg_1 turns into msg_1-0, then msg_1-1. Equal ids could be taken for one answer told twice.
    text += sample
      .replace(/2026-12-26T\d\d:\d\d:\d\d\.\d+Z/g, now)
      .replace(/msg_\d+/g, id => `${id}-${count}`)
    count++
  }
  return text
}

/**
 * Until a scan has finished, the time of the update is the string 0, so this asks again every 20
 * ms. The measured time can be that much too long.
 */
async function untilScanned(client) {
  while ((await client.getUsageSnapshot(30)).updatedAtUnixMs === '0') await sleep(20)
}

function residentMegabytes(processId) {
  const status = readFileSync(`/proc/${processId}/status`, 'utf8')
  return Number(/VmRSS:\s+(\d+)/.exec(status)[1]) / 1024
}

/**
 * Awaiting also accepts work that returns no promise, such as the synchronous search.
 */
async function time(work) {
  const start = performance.now()
  await work()
  return performance.now() - start
}
