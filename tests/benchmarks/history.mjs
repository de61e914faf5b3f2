// Measures the list of 2,000 conversations of 200 kB beside a plain read of their files, and typing meanwhile:
// node tests/benchmarks/history.mjs [rounds]. Compare only figures of one run.
import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root } from '../../scripts/root.mjs'
import { finish, measureEcho, note, openTerminal, withClient } from './bench.mjs'

const sample = readFileSync(join(root, 'src/service/agent-history/testing/claude.jsonl'), 'utf8')

for (let round = 0; round < Number(process.argv[2] ?? 3); round++) await withClient(list)
await finish()

async function list(client, { home }) {
  const folder = join(home, '.claude/projects/-project')
  mkdirSync(folder, { recursive: true })
  const transcript = sample.replaceAll('/home/user/project', home).repeat(Math.ceil(200_000 / sample.length))
  const paths = Array.from({ length: 2000 }, () => join(folder, `${randomUUID()}.jsonl`))
  for (const path of paths) writeFileSync(path, transcript)
  await time('reading all files, ms', () => {
    for (const path of paths) readFileSync(path)
  })

  const { id } = await client.createWorkspace(home, 'Home')
  const terminal = await openTerminal(client)
  const ask = () => client.listAgentHistory(id, 100, 'repository', '')
  await measureEcho('echo when quiet', terminal, keys => keys < 40)
  let isListed = false
  const typing = measureEcho('echo meanwhile', terminal, () => !isListed)
  await time('first list, ms', ask)
  isListed = true
  await typing
  await time('second list, ms', ask)
  await time('third list, ms', ask)
  rmSync(folder, { recursive: true })
}

async function time(name, work) {
  const start = performance.now()
  await work()
  note(name, performance.now() - start)
}
