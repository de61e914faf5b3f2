/*
 * Runs moveToDesktopTrash against a real tmpfs mount, because a rename between disks fails with
 * EXDEV and leads on to the disk's own Trash or to the copy at home. Both tests give XDG_DATA_HOME
 * a fresh folder, which holds the home Trash. Cleanups run last registered first, so root's rights
 * return before the disk is unmounted.
 */
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import {
  chmodSync,
  chownSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { moveToDesktopTrash } from './desktop-trash'

function mountDisk(): string | undefined {
  const disk = mkdtempSync(join(tmpdir(), 'disk-'))
  // Registered before the mount, so the folder goes even when mounting fails; "-l" detaches a disk
  // that is still in use.
  onTestFinished(() => {
    spawnSync('umount', ['-l', disk])
    rmSync(disk, { recursive: true })
  })
  return spawnSync('mount', ['-t', 'tmpfs', 'tmpfs', disk]).status === 0 ? disk : undefined
}

test('an entry of another disk goes unchanged into the Trash of that disk, and to nobody else', async ({
  skip,
}) => {
  const disk = mountDisk()
  if (!disk) return skip('Only root on Linux can mount a disk.')
  const [entry, trash] = [join(disk, 'work/100% #1'), join(disk, '.Trash-0')]
  mkdirSync(entry, { recursive: true })
  symlinkSync('../x', join(entry, 'link'))

  const data = mkdtempSync(join(tmpdir(), 'data-'))
  onTestFinished(() => rmSync(data, { recursive: true }))
  vi.stubEnv('XDG_DATA_HOME', data)
  writeFileSync(join(disk, 'note'), '')
  // A link in the place of the disk's Trash does not count as a folder, so the note is copied home
  // and nothing lands in "work".
  symlinkSync('work', trash)
  await moveToDesktopTrash(join(disk, 'note'))
  expect(readdirSync(join(data, 'Trash/files'))).toHaveLength(1)
  expect(readdirSync(disk).sort()).toEqual(['.Trash-0', 'work'])
  expect(readdirSync(trash)).toEqual(['100% #1'])
  rmSync(trash)
  await moveToDesktopTrash(entry)
  const [name] = readdirSync(join(trash, 'files'))
  expect(readlinkSync(join(trash, `files/${name}/link`))).toBe('../x')
  // The path counts from the top of the disk, and its parts are encoded while the slash stays.
  expect(readFileSync(join(trash, `info/${name}.trashinfo`), 'utf8')).toContain('\nPath=work/100%25%20%231\n')
})

test('an entry of a disk that can have no Trash goes into the one at home', async ({ skip }) => {
  const disk = mountDisk()
  if (!disk) return skip('Only root on Linux can mount a disk.')
  const data = mkdtempSync(join(tmpdir(), 'data-'))
  onTestFinished(() => rmSync(data, { recursive: true }))
  vi.stubEnv('XDG_DATA_HOME', data)
  const entry = join(disk, 'own/notes')
  const half = join(disk, 'own/half')
  for (const folder of [entry, join(half, 'closed')]) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, 'text'), 'kept')
  }
  // The top stays root's, so the user below gets EACCES when a Trash folder is to be made there.
  chmodSync(disk, 0o755)
  const server = createServer().listen(join(entry, 'socket'))
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const user = 65534
  // "closed" stays root's: the user can copy it but not delete the text inside, so removing "half"
  // fails after the copy is complete.
  for (const path of [join(disk, 'own'), entry, join(entry, 'text'), half, data]) chownSync(path, user, user)
  process.seteuid!(user)
  onTestFinished(() => process.seteuid!(0))
  await moveToDesktopTrash(entry)
  const [name] = readdirSync(join(data, 'Trash/files'))
  expect(readFileSync(join(data, `Trash/files/${name}/text`), 'utf8')).toBe('kept')
  expect(readdirSync(join(disk, 'own'))).toEqual(['half'])

  // What stops half-way can be taken back as a whole.
  await expect(moveToDesktopTrash(half)).rejects.toThrow('EACCES')
  const records = readdirSync(join(data, 'Trash/info')).map(record => record.replace('.trashinfo', ''))
  expect(records.sort()).toEqual(readdirSync(join(data, 'Trash/files')).sort())
  expect(records).toHaveLength(2)
})
