/*
 * Starts a shell script as the keeper and tells by the log, opened only for a real start, whether
 * `comingUp` held it back.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { detachedPrograms } from './detached-programs'
import { installationIn } from './installation'

test('a program that is still coming up is not started once more, but after its end it is', async () => {
  const installation = installationIn(mkdtempSync(join(homedir(), 'home-')))
  const [keeper] = installation.commands.keeper
  mkdirSync(dirname(keeper), { recursive: true })
  writeFileSync(keeper, '#!/bin/sh\necho $$ > "$0.pid"\nexec sleep 60\n', { mode: 0o755 })
  // Until the script has written its number, NaN makes `kill` throw and `waitFor` try again. An
  // empty text would become 0, which signals the test's own process group.
  const end = () =>
    vi.waitFor(() => process.kill(Number(readFileSync(`${keeper}.pid`, 'utf8').trim() || NaN)))

  /** Whether there is a new log, which every program that is started gets. */
  const starts = async () => {
    rmSync(installation.log, { force: true })
    await detachedPrograms(installation).start('keeper')
    return existsSync(installation.log)
  }
  expect(await starts()).toBe(true)
  expect(await starts()).toBe(false)
  await end()
  rmSync(`${keeper}.pid`)
  // `comingUp` lets go at the child's `exit` event, which comes somewhat after the signal.
  await expect.poll(starts).toBe(true)
  await end()
})
