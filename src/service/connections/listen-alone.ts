import { chmodSync, rmSync } from 'node:fs'
import { createConnection, type Server } from 'node:net'
import { dirname } from 'node:path'
import { listenOn } from './listen-on'
import { takeTurn } from './take-turn'

/**
 * Listens on a socket file that only this user may open. Undefined when another process answers there; the file of
 * one that has died is replaced.
 */
export function listenAlone(path: string): Promise<Server | undefined> {
  // A socket that has its file and does not listen yet looks like a dead one, and two processes may find the same dead
  // file: the second would remove what the first has put there since.
  return takeTurn(dirname(path), async () => {
    if (await answers(path)) return undefined
    rmSync(path, { force: true })
    const server = await listenOn(path)
    chmodSync(path, 0o600)
    return server
  })
}

export function answers(path: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = createConnection(path, () => {
      socket.destroy()
      resolve(true)
    })
    socket.on('error', (error: NodeJS.ErrnoException) => resolve(!isNobodyThere(error)))
  })
}

/** A server that is only too busy to take another connection answers with other errors. */
function isNobodyThere({ code }: NodeJS.ErrnoException): boolean {
  return code === 'ECONNREFUSED' || code === 'ENOENT'
}
