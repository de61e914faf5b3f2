import { readFile, stat, statfs } from 'node:fs/promises'
import { platform } from 'node:os'
import { type Mount, parseMounts } from '../../domain/files/mounts'
import type { SystemDisk } from '../../domain/machines/system-records'

/** Each disk once, where it is mounted with the shortest path. */
export function listDisks(): Promise<SystemDisk[]> {
  return platform() === 'linux' ? listLinuxDisks() : listMacDisks()
}

/** Only what is in the machine. A server that has gone would hold the question, and with it a thread, for ever. */
async function listLinuxDisks(): Promise<SystemDisk[]> {
  const places = new Map<string, string>()
  for (const { device, mountPoint, type } of await listMounts()) {
    const disk = type === 'zfs' ? device.split('/')[0]! : device
    const isDisk = mountPoint === '/' || type === 'zfs' || (device.startsWith('/dev/') && type !== 'squashfs')
    const known = places.get(disk)
    if (isDisk && (known === undefined || mountPoint.length < known.length)) places.set(disk, mountPoint)
  }
  // In a chroot it is a mere folder of its disk.
  if (![...places.values()].includes('/')) places.set('/', '/')
  const disks = await Promise.all([...places.values()].map(measure))
  return disks.filter(disk => disk !== undefined)
}

/** Only Linux tells without asking the drives themselves. */
export async function listMounts(): Promise<Mount[]> {
  return parseMounts(await readFile('/proc/self/mounts', 'utf8').catch(() => ''))
}

async function measure(mountPoint: string): Promise<SystemDisk | undefined> {
  try {
    // In a container, single files are mounted from the host's disk.
    if (!(await stat(mountPoint)).isDirectory()) return undefined
    const { bsize, blocks, bavail } = await statfs(mountPoint)
    return { mountPoint, totalBytes: String(blocks * bsize), availableBytes: String(bavail * bsize) }
  } catch {
    // It belongs to somebody else, or has just been taken out.
    return undefined
  }
}

/** The parts that macOS makes of its own disk are mounted below /System and share their room. */
async function listMacDisks(): Promise<SystemDisk[]> {
  const { fsSize } = await import('systeminformation/fs-size')
  return (await fsSize())
    .filter(({ fs, mount }) => fs.startsWith('/dev/') && !mount.startsWith('/System/'))
    .map(({ mount, size, available }) => ({
      mountPoint: mount,
      totalBytes: String(size),
      availableBytes: String(available),
    }))
}
