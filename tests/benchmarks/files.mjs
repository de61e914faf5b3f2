// Measures the searches and the list of changes on 100,000 files, a huge folder, and the tools that do the same:
// node tests/benchmarks/files.mjs [rounds]. Compare only figures of one run.
import { execFileSync } from 'node:child_process'
import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { finish, folder, note, withClient } from './bench.mjs'

/**
 * The pattern asks for `function`, then `needle`, then `(` or `<`, at the start of a line or after
 * a character that belongs to no word. The backslashes are doubled for the string, so the service
 * gets `\W` and `\s`.
 */
const RULES = [{ extensions: ['ts'], patterns: ['(?:^|\\W)function\\s*needle\\s*[<(]'] }]

const tree = join(folder, 'tree')
/**
 * With `-e` the shell stops at the first failing command of a line. The buffer of 256 MiB replaces
 * Node's default of 1 MiB, which would end a command that prints more.
 */
const run = line => execFileSync('sh', ['-ec', line], { cwd: tree, maxBuffer: 2 ** 28 })
makeTree()

await withClient(async client => {
  const { id } = await client.createWorkspace(tree, 'tree')
  // The tool runs first and blocks this process, so the two never overlap. The second note is a
  // ratio: 300 ms here against 150 ms for the tool gives 2.
  const compare = async (name, line, ask) => {
    const started = performance.now()
    run(line)
    const theirsMs = performance.now() - started
    note(`${name}, the tool, ms`, theirsMs)
    note(`${name}, times as long here`, (await probed(client, name, ask)) / theirsMs)
  }
  for (let round = 0; round < Number(process.argv[2] ?? 5); round++) {
    await compare('by name', `find . -name .git -prune -o -ipath '*part77*' -print`, () =>
      client.searchFiles(tree, 'part77', false),
    )
    await compare('in code', `git grep -nE 'function\\s*needle\\s*[<(]' -- '*.ts'`, () =>
      client.searchCode(tree, 'needle', RULES),
    )
    await compare('changes', 'git status --porcelain; git diff --numstat', () =>
      client.listGitDiffs(id, tree),
    )
  }
  // This folder stands beside the tree and not in it, so its 50,000 files do not turn up among the
  // changes listed below.
  const flat = join(folder, 'flat')
  mkdirSync(flat)
  run(`cd ${flat}; seq 50000 | xargs touch`)
  await compare('50,000 entries', `ls -l ${flat}`, () => client.listDirectory(flat))
  // The copy lies inside the repository and is never added, so the next list of changes has
  // 100,000 untracked files besides the 100 changed ones.
  const copy = join(tree, 'copy')
  note('copy, ms', await probed(client, 'copy', () => client.copyFile(join(tree, 'src'), copy)))
  note('all of it new, ms', await probed(client, 'all of it new', () => client.listGitDiffs(id, tree)))
  note('delete, ms', await probed(client, 'delete', () => client.deleteFile(copy)))
})
await finish()

/** How long the request takes. Notes the slowest answer to a probe meanwhile. */
async function probed(client, name, ask) {
  const started = performance.now()
  let tookMs
  // The request is not awaited here, so the loop below can probe the service while it runs.
  // `tookMs` holds the duration and also ends the loop. It is set in `finally`, so a failed
  // request ends the loop too, and the later `await answer` throws its error.
  const answer = ask().finally(() => {
    tookMs = performance.now() - started
  })
  let slowestMs = 0
  while (tookMs === undefined) {
    const asked = performance.now()
    await client.getServiceSettings()
    slowestMs = Math.max(slowestMs, performance.now() - asked)
    await sleep(10)
  }
  await answer
  note(`${name}, slowest probe, ms`, slowestMs)
  return tookMs
}

function makeTree() {
  // Files spread over 5,000 folders of 20 files each. As 50 divides 5,000, a module stays in one
  // package: files 3 and 5003 both lie in `package3/module3`.
  const place = number => join(tree, `src/package${number % 50}/module${number % 5000}`)
  const file = number => join(place(number), `part${number}.ts`)
  for (let number = 0; number < 100_000; number++) {
    // The first 5,000 numbers name each folder once, so later files find theirs made.
    if (number < 5000) mkdirSync(place(number), { recursive: true })
    // This gives 50 files with a needle. The search by name finds 1,111 files: 77, 770 to 779,
    // 7700 to 7799 and 77000 to 77999.
    const name = number % 2000 === 0 ? 'needle' : 'straw'
    writeFileSync(
      file(number),
      `function ${name}() {}\n${`export const value = ${number % 100}\n`.repeat(100)}`,
    )
  }
  writeFileSync(join(tree, '.gitignore'), 'node_modules\n*.log\n')
  // The commit brings its own name and address, as the machine may have none set. `gc.auto=0`
  // keeps git from starting a clean-up that could run on into the measurements.
  run('git init -q; git add .; git -c user.name=M -c user.email=m -c gc.auto=0 commit -qm all')
  // It changes 100 different files, the last being number 98,703, so they are spread over nearly
  // the whole range.
  for (let number = 0; number < 100; number++) appendFileSync(file(number * 997), '// changed\n')
}
