/*
 * Checks `runGit` as on a Mac, with a folder at the head of PATH whose `xcode-select` script exits
 * as told.
 */
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { runGit } from './run-git'

test('a Mac without developer tools is not asked for its own Git, which would offer them in a dialog', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillfen-git-'))
  const { platform } = process
  Object.defineProperty(process, 'platform', { value: 'darwin' })
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
  onTestFinished(() => {
    Object.defineProperty(process, 'platform', { value: platform })
    rmSync(folder, { recursive: true })
  })
  const answerWith = (status: number) =>
    writeFileSync(join(folder, 'xcode-select'), `#!/bin/sh\nexit ${status}\n`, { mode: 0o755 })

  // The refusal has to come first: after one success `hasDeveloperTools` stays true, and nothing
  // asks again.
  answerWith(2)
  await expect(runGit(folder, '--version')).rejects.toThrow('does not know the command: git')
  // Now the first Git on PATH is not /usr/bin/git, so `xcode-select`, which would still exit with
  // 2, is not run.
  const own = join(folder, 'git')
  symlinkSync('/usr/bin/git', own)
  expect(await runGit(folder, '--version')).toContain('git version')
  rmSync(own)
  answerWith(0)
  expect(await runGit(folder, '--version')).toContain('git version')
})
