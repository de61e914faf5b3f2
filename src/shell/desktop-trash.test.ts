import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, readlinkSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { moveToDesktopTrash } from './desktop-trash'

test('an entry of another disk goes unchanged into the Trash of that disk, and to nobody else', async ({
  skip,
}) => {
  const disk = mkdtempSync(join(tmpdir(), 'disk-'))
  onTestFinished(() => {
    spawnSync('umount', ['-l', disk])
    rmSync(disk, { recursive: true })
  })
  skip(
    spawnSync('mount', ['-t', 'tmpfs', 'tmpfs', disk]).status !== 0,
    'Only root on Linux can mount a disk.',
  )
  const [entry, trash] = [join(disk, 'work/100% #1'), join(disk, '.Trash-0')]
  mkdirSync(entry, { recursive: true })
  symlinkSync('../x', join(entry, 'link'))

  symlinkSync('work', trash)
  await expect(moveToDesktopTrash(entry)).rejects.toThrow('not your own')
  rmSync(trash)
  await moveToDesktopTrash(entry)
  const [name] = readdirSync(join(trash, 'files'))
  expect(readlinkSync(join(trash, `files/${name}/link`))).toBe('../x')
  expect(readFileSync(join(trash, `info/${name}.trashinfo`), 'utf8')).toContain('\nPath=work/100%25%20%231\n')
})
