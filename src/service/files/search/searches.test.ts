/*
 * Runs both searches through a client against real folders, Git repositories and a named pipe.
 * Each test lays out a tree in which nearly every file stands for one reason to be found or left
 * out.
 */
import { expect, test } from 'vitest'
import { shell } from '../../testing/files'
import { serveFiles } from '../../testing/serve-files'

test('a search by name leaves out what each repository ignores, and outside of them the usual folders', async () => {
  const { client, at, folder } = await serveFiles({
    'node_modules/tab.js': '',
    'tables/': '',
    circle: '-> .',
    'app/.gitignore': '*.log\nout/',
    'app/tab.log': '',
    'app/kept-tab.log': '',
    'app/out/deep/tab.js': '',
    'app/build/Tab.ts': '',
    'app/lib/.gitignore': 'secret*',
    'app/lib/secret-tab': '',
  })
  // The forced add makes Git track a file that `*.log` ignores, so it is still found. `lib`
  // becomes a repository of its own, whose `.gitignore` hides `secret-tab`.
  shell(at('app'), 'git init -q; git add -f kept-tab.log; touch .git/tab; git init -q lib')
  const find = async (root: string, query: string, includeExcluded = false) => {
    const { entries } = await client.searchFiles(root, query, includeExcluded)
    return entries.map(({ path }) => path.slice(root.length + 1))
  }
  expect(await find(folder, 'tab')).toEqual(['app/build/Tab.ts', 'tables', 'app/kept-tab.log'])
  expect(await find(folder, 'TAB build')).toEqual(['app/build/Tab.ts'])
  expect(await find(folder, 'files')).toEqual([])
  // Seven of the entries laid out above and `.git/tab`. Following the link `circle` would give
  // more.
  expect(await find(folder, 'tab', true)).toHaveLength(8)
  // An ignored folder can still be searched when it is the root itself.
  expect(await find(at('app/out'), 'tab')).toEqual(['deep/tab.js'])
  await expect(find(at('gone'), 'tab')).rejects.toThrow('No such file or directory')

  // These names fit only through their folder `tables`, so they rank behind `Tab.ts` although they
  // lie nearer to the root.
  shell(at('tables'), 'touch $(seq 600)')
  const { entries, truncated } = await client.searchFiles(folder, 'tab', false)
  expect([entries.length, entries[0]?.name, truncated]).toEqual([500, 'Tab.ts', true])
})

test('a search in code names the first pattern that fits each line, whatever the pattern', async () => {
  const { client, at, folder } = await serveFiles({
    'a.py': '\ufeffdef $run():\r\n  $run()\r\nclass $run:\r\ndef other():',
    'sub/b.TS': `\nfunction $run() {${' '.repeat(2000)}}\n$run ${'a'.repeat(900)}!`,
    'binary.py': 'def $run():\0',
    'c.txt': 'def $run():',
    'dist/d.py': 'def $run():',
  })
  // Opening a pipe that nobody writes to normally blocks, so a search that waited for it would
  // hang.
  shell(folder, 'mkfifo pipe.py')
  const rules = [
    { extensions: ['py'], patterns: ['^def \\S+:$', '^class', '^def'] },
    { extensions: ['js', 'ts'], patterns: ['(a+)+$', '^function'] },
  ]
  expect(await client.searchCode(folder, '$run', rules)).toEqual({
    truncated: false,
    matches: [
      { path: at('a.py'), line: 1, text: 'def $run():', rule: 0, pattern: 0 },
      { path: at('a.py'), line: 3, text: 'class $run:', rule: 0, pattern: 1 },
      { path: at('sub/b.TS'), line: 2, text: 'function $run() {'.padEnd(1000), rule: 1, pattern: 1 },
    ],
  })
  const broken = [{ extensions: ['py'], patterns: ['(?='] }]
  await expect(client.searchCode(folder, 'a', broken)).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })

  shell(folder, 'yes "class many:" | head -300 > many.py')
  const { matches, truncated } = await client.searchCode(folder, 'many', rules)
  expect([matches.length, truncated]).toEqual([200, true])
})
