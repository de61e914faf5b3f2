import { execFile } from 'node:child_process'
import { readFile, stat, statfs } from 'node:fs/promises'
import { platform } from 'node:os'
import { promisify } from 'node:util'
import { type Mount, parseMacMounts, parseMounts } from '../../domain/files/mounts'
import type { SystemDisk } from '../../domain/machines/system-records'
import { askDisk, LONGEST_LOOK_MS } from '../../infrastructure/ask-disk'
import { withinTime } from '../requests/failure'

/**
 * Each disk once, where it is mounted with the shortest path. Only what is in the machine: a server that has gone would
 * hold the question, and with it a thread, for ever.
 */
export async function listDisks(): Promise<SystemDisk[]> {
  const places = new Map<string, string>()
  for (const { device, mountPoint, type } of await listMounts()) {
    const disk = type === 'zfs' ? device.split('/')[0]! : device
    const isDisk = mountPoint === '/' || type === 'zfs' || (device.startsWith('/dev/') && type !== 'squashfs')
    // The parts that macOS makes of its own disk share their room.
    const isPart = mountPoint.startsWith('/System/')
    const known = places.get(disk)
    if (isDisk && !isPart && (known === undefined || mountPoint.length < known.length)) {
      places.set(disk, mountPoint)
    }
  }
  // In a chroot it is a mere folder of its disk.
  if (![...places.values()].includes('/')) places.set('/', '/')
  const disks = await Promise.all([...places.values()].map(measure))
  return disks.filter(disk => disk !== undefined)
}

/** The system knows them without asking the drives themselves. */
export async function listMounts(): Promise<Mount[]> {
  if (platform() === 'linux') return parseMounts(await readFile('/proc/self/mounts', 'utf8').catch(() => ''))
  return parseMacMounts((await promisify(execFile)('/sbin/mount')).stdout)
}

/** Nothing for one that belongs to somebody else, has just been taken out, or is silent. */
function measure(mountPoint: string): Promise<SystemDisk | undefined> {
  const measured = askDisk(mountPoint, async () => {
    // In a container, single files are mounted from the host's disk.
    if (!(await stat(mountPoint)).isDirectory()) return undefined
    const { bsize, blocks, bavail } = await statfs(mountPoint)
    return { mountPoint, totalBytes: String(blocks * bsize), availableBytes: String(bavail * bsize) }
  })
  return withinTime(measured, LONGEST_LOOK_MS).catch(() => undefined)
}
