import { expect, test } from 'vitest'
import { isOnNetworkDrive, parseMounts } from './mounts'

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
