/*
 * Checks that a folder is judged by the innermost mount around it, for the mount tables of Linux
 * and of a Mac.
 */
import { expect, test } from 'vitest'
import { isOnNetworkDrive, parseMacMounts, parseMounts } from './mounts'

/**
 * The doubled backslash leaves \040 in the text, which is octal for 32, a space. The order of
 * lines counts for /opt: of two mounts at one place the last one decides.
 */
const MOUNTS = parseMounts(`/dev/sda1 / ext4 rw 0 0
auto.home /home autofs rw 0 0
server:/export/ada /home/ada nfs4 rw 0 0
//files/work /mnt/our\\040work cifs rw 0 0
/dev/sdb1 /home/ada/local xfs rw 0 0
tank/home /srv zfs rw 0 0
server:/old /opt nfs rw 0 0
tmpfs /opt tmpfs rw 0 0
`)

test.each([
  ['/root', false],
  ['/home/ada', true],
  ['/home/ada/project', true],
  ['/home/ada/local/x', false],
  ['/home/adam', false],
  ['/mnt/our work/x', true],
  ['/srv/x', false],
  // Another drive was mounted over it.
  ['/opt', false],
])('%s lies on a network drive: %s', (folder, isThere) => {
  expect(isOnNetworkDrive(MOUNTS, folder)).toBe(isThere)
})

/**
 * The mount point is matched greedily up to the last bracket that opens before a word, so " (2)"
 * stays part of the folder name instead of being read as the type.
 */
const MAC_MOUNTS = parseMacMounts(`/dev/disk3s1s1 on / (apfs, sealed, local, read-only, journaled)
/dev/disk3s5 on /System/Volumes/Data (apfs, local, journaled, nobrowse, protect, root data)
map auto_home on /System/Volumes/Data/home (autofs, automounted, nobrowse)
//ada@nas._smb._tcp.local/our%20work on /Volumes/our work (2) (smbfs, nodev, nosuid, mounted by ada)
`)

test.each([
  ['/Users/ada', false],
  ['/System/Volumes/Data/home/ada', false],
  ['/Volumes/our work (2)/x', true],
])('%s of a Mac lies on a network drive: %s', (folder, isThere) => {
  expect(isOnNetworkDrive(MAC_MOUNTS, folder)).toBe(isThere)
})
