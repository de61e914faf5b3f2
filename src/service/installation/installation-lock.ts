import { mkdirSync } from 'node:fs'
import { createConnection, type Socket } from 'node:net'
import { listenAlone } from '../connections/listen-alone'
import { servicePaths } from '../service-paths'
import { otherMachineIn, usedElsewhere } from './shared-home'

/** Lets one process at a time change an installation. The lock is a socket, which dies with the one who holds it. */
export async function withInstallationLock(home: string, change: () => Promise<void>): Promise<void> {
  const paths = servicePaths(home)
  const { run, installationLock } = paths
  mkdirSync(run, { recursive: true, mode: 0o700 })
  const elsewhere = await otherMachineIn(paths)
  if (elsewhere) throw usedElsewhere(elsewhere)
  let lock = await listenAlone(installationLock)
  while (!lock) {
    await untilReleased(installationLock)
    lock = await listenAlone(installationLock)
  }
  const waiting: Socket[] = []
  lock.on('connection', socket => waiting.push(socket.on('error', () => {})))
  try {
    await change()
  } finally {
    lock.close()
    for (const socket of waiting) socket.destroy()
  }
}

function untilReleased(path: string): Promise<unknown> {
  // An error is followed by `close`, and means that the holder has gone.
  return new Promise(resolve =>
    createConnection(path)
      .on('error', () => {})
      .on('close', resolve)
      .resume(),
  )
}
