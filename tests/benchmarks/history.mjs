// Measures the list of 2,000 conversations of 200 kB beside a plain read of their files, and typing meanwhile:
// node tests/benchmarks/history.mjs [rounds]. Compare only figures of one run.
import { execFileSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { appendFileSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { root } from '../../scripts/root.mjs'
import { finish, measureEcho, note, openTerminal, withClient } from './bench.mjs'

/**
 * An odd number, so that the median below is the middle one of the sorted times, at index 7.
 */
const LATER_LISTS = 15

const sample = readFileSync(join(root, 'src/service/agent-history/testing/claude.jsonl'), 'utf8')

for (let round = 0; round < Number(process.argv[2] ?? 3); round++) await withClient(list)
await finish()

async function list(client, { home }) {
  const folder = join(home, '.claude/projects/-project')
  mkdirSync(folder, { recursive: true })
  // The sample names a project folder that does not exist here. With the home in its place, the
  // conversations belong to the workspace that is created there.
  const turn = sample.replaceAll('/home/user/project', home)
  const transcript = turn.repeat(Math.ceil(200_000 / sample.length))
  const paths = Array.from({ length: 2000 }, () => join(folder, `${randomUUID()}.jsonl`))
  for (const path of paths) writeFileSync(path, transcript)
  const readAll = () => {
    for (const path of paths) readFileSync(path)
  }
  note('reading all files, ms', await time(readAll))
  execFileSync('git', ['init', '-q', home])

  const { id } = await client.createWorkspace(home, 'Home')
  const terminal = await openTerminal(client)
  const ask = () => client.listAgentHistory(id, 100, 'repository', '')
  await measureEcho('echo when quiet', terminal, keys => keys < 40)
  let isListed = false
  // Typing starts without an `await`, so it runs beside the first list. The closure reads
  // `isListed` anew, and setting it once the list has arrived ends the typing. It is awaited
  // before the later lists, which are thus measured without it.
  const typing = measureEcho('echo meanwhile', terminal, () => !isListed)
  note('first list, ms', await time(ask))
  isListed = true
  await typing

  const times = []
  for (const path of paths.slice(0, LATER_LISTS)) {
    await sleep(200)
    // A different conversation grows before each list, so each later list meets one changed file
    // among 2,000.
    appendFileSync(path, turn)
    times.push(await time(ask))
  }
  // This must be read before the sort, which reorders the array in place and would put the fastest
  // time first.
  note('second list, ms', times[0])
  times.sort((one, other) => one - other)
  note('later lists, median ms', times[Math.floor(LATER_LISTS / 2)])
  note('later lists, slowest ms', times.at(-1))
  // A round writes about 400 MB, 2,000 files of 200 kB, which would otherwise stay while the next
  // round writes as much again.
  rmSync(folder, { recursive: true })
}

async function time(work) {
  const start = performance.now()
  // `await` also takes the plain result of synchronous work such as `readAll`.
  await work()
  return performance.now() - start
}
