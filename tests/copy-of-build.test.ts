/*
 * Checks that a running program is unaffected by later builds in the same checkout, and that
 * copies no longer in use are removed. Each build replaces dist and returns the path of its copy.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { writeTree } from '../src/service/testing/files'

test('what runs keeps its code while others are built, and is cleared away afterwards', async () => {
  const { copyOfBuild } = await import(new URL('../scripts/copy-of-build.mjs', import.meta.url).href)
  const checkout = mkdtempSync(join(tmpdir(), 'checkout-'))
  onTestFinished(() => rmSync(checkout, { recursive: true }))
  const build = (name: string): string => {
    rmSync(join(checkout, 'dist'), { recursive: true, force: true })
    writeTree(join(checkout, 'dist'), {
      '.built.json': name,
      'app/core/start.js': `process.stdin.once('data', () => import('./${name}.js'))`,
      [`app/core/${name}.js`]: `console.log('${name}'); process.exit()`,
      'resources/': '',
    })
    return copyOfBuild(checkout)
  }

  const program = spawn(process.execPath, [join(build('first'), 'app/core/start.js')])
  await once(program, 'spawn')
  build('second')
  // Only this input makes the program import first.js, by which time dist holds the second build.
  // Printing 'first' therefore proves that it reads from its own copy.
  program.stdin.write('go on')
  const [printed] = await once(program.stdout, 'data')
  expect(String(printed)).toBe('first\n')
  await once(program, 'close')
  // The program must have closed first, since its copy is expected to be gone after this build.
  const third = basename(build('third'))
  expect(readdirSync(checkout).sort()).toEqual(['dist', third])
})
