import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { hostname } from 'node:os'
import { expect, onTestFinished, test, vi } from 'vitest'
import { servicePaths } from '../service-paths'
import { holdHome, otherMachineIn } from './shared-home'

test('one machine at a time has a home folder on a network drive', async ({ skip }) => {
  const home = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(home, { recursive: true }))
  const paths = servicePaths(home)
  const mount = spawnSync('mount', ['-t', 'tmpfs', 'server:/home', home])
  skip(mount.status !== 0, 'Only root on Linux can mount a drive.')
  onTestFinished(() => void spawnSync('umount', ['-l', home]))
  mkdirSync(paths.run, { recursive: true })

  const hold = async () => {
    const leave = holdHome(paths, () => {})
    await expect.poll(() => existsSync(paths.machine) && readFileSync(paths.machine, 'utf8')).toBe(hostname())
    return leave
  }
  const leave = await hold()
  expect(await otherMachineIn(paths)).toBe(undefined)
  await leave()
  expect(existsSync(paths.machine)).toBe(false)

  writeFileSync(paths.machine, 'another')
  expect(await otherMachineIn(paths)).toBe('another')
  const lost = vi.fn()
  const leaveToOther = holdHome(paths, lost)
  await vi.waitFor(() => expect(lost).toHaveBeenCalled())
  await leaveToOther()
  expect(readFileSync(paths.machine, 'utf8')).toBe('another')

  // It has ended without a word.
  utimesSync(paths.machine, 0, 0)
  await (await hold())()
})
