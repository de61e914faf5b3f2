/*
 * Runs the start script as root with a home folder that belongs to another user, and checks that
 * it refuses.
 */
import { spawnSync } from 'node:child_process'
import { chownSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, onTestFinished, test } from 'vitest'

test.runIf(process.getuid!() === 0)('sudo leaves nothing of root in the home folder that it keeps', () => {
  const home = mkdtempSync(join(tmpdir(), 'home-'))
  onTestFinished(() => rmSync(home, { recursive: true }))
  chownSync(home, 1000, 1000)
  const script = fileURLToPath(new URL('../scripts/start.mjs', import.meta.url))
  // This replaces the whole environment, so the script sees the user's home and SUDO_UID whatever
  // the test itself was started with.
  const env = { PATH: process.env.PATH, HOME: home, SUDO_UID: '1000' }
  const { status, stderr } = spawnSync(process.execPath, [script], { env, encoding: 'utf8' })
  expect([status, stderr]).toEqual([1, `Start Quillfen Terminal without sudo: ${home} is not root's.\n`])
})
