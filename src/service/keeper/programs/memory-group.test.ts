/*
 * Runs `giveOwnMemoryGroup` on a temporary folder in place of the file system's root, so the
 * groups are plain folders and files.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { giveOwnMemoryGroup } from './memory-group'

test('each terminal has a control group, until nothing runs in it any more', () => {
  const root = mkdtempSync(join(tmpdir(), 'groups-'))
  onTestFinished(() => rmSync(root, { recursive: true }))
  const unit = '/user.slice/user@1000.service/app.slice/quilfen-session-keeper.service'
  const groups = join(root, 'sys/fs/cgroup', unit)
  mkdirSync(join(groups, 'terminal-1'), { recursive: true })
  mkdirSync(join(root, 'proc/self'), { recursive: true })
  // The process itself sits in `keeper`, yet the terminals' groups are expected beside it, in the
  // unit's folder.
  writeFileSync(join(root, 'proc/self/cgroup'), `0::${unit}/keeper\n`)
  giveOwnMemoryGroup(2, 'terminal-2', root)
  giveOwnMemoryGroup(3, 'terminal-3', root)
  // `terminal-1` was empty and must be gone; `terminal-2` must outlast the making of `terminal-3`.
  expect(readdirSync(groups)).toEqual(['cgroup.subtree_control', 'terminal-2', 'terminal-3'])
  expect(readFileSync(join(groups, 'terminal-2/cgroup.procs'), 'utf8')).toBe('2')
})
