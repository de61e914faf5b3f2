/*
 * Builds a small `proc` tree in a temporary folder for each case, and checks that process 1 counts
 * only when its group lies within the unit of this process.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { writeTree } from '../../testing/files'
import { hasOutlivingPrograms } from './outliving-programs'

const unitOf = (user: number) =>
  `0::/user.slice/user-${user}.slice/user@${user}.service/app.slice/quilfen-session-keeper.service`

test.each([
  ['another program of the unit', `${unitOf(1000)}/terminal-7\n`, true],
  ["another user's keeper", `${unitOf(1001)}/keeper\n`, false],
  ['a program of the desktop', '0::/user.slice/user-1000.slice/session-2.scope\n', false],
])('%s', (_, groups, isOutliving) => {
  const root = mkdtempSync(join(tmpdir(), 'groups-'))
  onTestFinished(() => rmSync(root, { recursive: true }))
  const own = `${unitOf(1000)}/keeper\n`
  // This process is listed under its number as well: if the search did not skip it, all three
  // cases would yield true.
  writeTree(join(root, 'proc'), { 'self/cgroup': own, [`${process.pid}/cgroup`]: own, '1/cgroup': groups })
  expect(hasOutlivingPrograms(root)).toBe(isOutliving)
})
