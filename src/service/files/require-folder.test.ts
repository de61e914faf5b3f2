/*
 * Checks that `isFolderThere` denies a folder that is missing, but not one behind a drive without
 * any rights.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { isFolderThere } from './require-folder'

test('a folder that nobody can look at is not missing', async () => {
  const drive = mkdtempSync('/tmp/q-')
  const project = join(drive, 'project')
  mkdirSync(project)
  const isRoot = process.getuid!() === 0
  onTestFinished(() => {
    // Root has to come back first, since the other user may not change or remove root's folder.
    if (isRoot) process.seteuid!(0)
    chmodSync(drive, 0o700)
    rmSync(drive, { recursive: true })
  })
  expect(await isFolderThere(join(drive, 'gone'))).toBe(false)
  chmodSync(drive, 0)
  // Root can look everywhere.
  if (isRoot) process.seteuid!(65534)
  expect(await isFolderThere(project)).toBe(true)
})
