/*
 * Checks that a script run by `npm start` can recover the environment that npm itself was given: a
 * throwaway package prints `userEnvironment()` as JSON, and the test compares it with what went
 * in.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

test('what npm has added to the environment is taken out again', () => {
  const home = mkdtempSync(join(tmpdir(), 'npm-'))
  onTestFinished(() => rmSync(home, { recursive: true }))
  const script = new URL('../../scripts/user-environment.mjs', import.meta.url)
  writeFileSync(join(home, 'package.json'), JSON.stringify({ scripts: { start: 'node print.mjs' } }))
  writeFileSync(
    join(home, 'print.mjs'),
    `import { userEnvironment } from '${script}'; console.log(JSON.stringify(userEnvironment()))`,
  )
  const env = { HOME: home, PATH: `${dirname(process.execPath)}:/usr/bin:/bin`, NODE_ENV: 'test' }
  const words = ['start', '--silent', '--no-update-notifier']
  const printed = JSON.parse(execFileSync('npm', words, { cwd: home, env, encoding: 'utf8' }))

  // This covers PATH too, in front of which npm puts folders of its own; the next line covers
  // names that were not there before.
  expect(printed).toMatchObject(env)
  expect(Object.keys(printed).filter(name => /^(npm_|EDITOR|COLOR|INIT_CWD|NODE$)/.test(name))).toEqual([])
})
