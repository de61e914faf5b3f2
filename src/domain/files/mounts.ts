import { containsFilePath } from './paths'

export interface Mount {
  device: string
  mountPoint: string
  type: string
}

/** Reads what Linux has in /proc/self/mounts. */
export function parseMounts(text: string): Mount[] {
  return text
    .split('\n')
    .filter(Boolean)
    .map(line => {
      const [device = '', escapedPath = '', type = ''] = line.split(' ')
      const mountPoint = escapedPath.replace(/\\(\d{3})/g, (_, code) =>
        String.fromCharCode(parseInt(code, 8)),
      )
      return { device, mountPoint, type }
    })
}

/** Reads what `mount` prints on a Mac, such as "/dev/disk3s5 on /System/Volumes/Data (apfs, local, journaled)". */
export function parseMacMounts(text: string): Mount[] {
  return [...text.matchAll(/^(.+?) on (\/.*) \((\w+).*\)$/gm)].map(([, device, mountPoint, type]) => ({
    device: device!,
    mountPoint: mountPoint!,
    type: type!,
  }))
}

/** Where the disk begins on which the path lies. */
export function mountPointOf(mounts: readonly Mount[], path: string): string {
  return mounts
    .map(({ mountPoint }) => mountPoint)
    .filter(mountPoint => containsFilePath(mountPoint, path))
    .reduce((nearest, mountPoint) => (mountPoint.length > nearest.length ? mountPoint : nearest), '/')
}

/** Whether other machines may use the folder, too. `folder` is a path without links. */
export function isOnNetworkDrive(mounts: readonly Mount[], folder: string): boolean {
  const nearest = mountPointOf(mounts, folder)
  const drive = mounts.findLast(({ mountPoint }) => mountPoint === nearest)
  // Only the device of such a drive names a server.
  return drive !== undefined && /:|^\/\//.test(drive.device)
}
