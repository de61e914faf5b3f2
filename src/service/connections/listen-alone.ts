import { chmodSync, renameSync, rmSync, statSync } from 'node:fs'
import { createConnection, createServer, type Server } from 'node:net'

/**
 * Listens on a socket file that only this user may open. Undefined when another process answers there; the file of
 * one that has died is replaced.
 */
export async function listenAlone(path: string): Promise<Server | undefined> {
  for (;;) {
    const server = createServer()
    if (await listens(server, path)) {
      chmodSync(path, 0o600)
      return server
    }
    const found = identityOf(path)
    if (await answers(path)) return undefined
    if (found) removeDead(path, found)
  }
}

function listens(server: Server, path: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(false)
      else reject(error)
    })
    server.listen(path, () => resolve(true))
  })
}

export function answers(path: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = createConnection(path, () => {
      socket.destroy()
      resolve(true)
    })
    socket.on('error', () => resolve(false))
  })
}

/** Two processes may find the same dead file. The second must not remove what the first has put there since. */
function removeDead(path: string, dead: string): void {
  const aside = `${path}.${process.pid}`
  try {
    renameSync(path, aside)
  } catch {
    return
  }
  if (identityOf(aside) === dead) rmSync(aside)
  else renameSync(aside, path)
}

/** The number of a removed file is soon given to another one, so the time belongs to it. */
function identityOf(path: string): string | undefined {
  const found = statSync(path, { throwIfNoEntry: false })
  return found && `${found.ino} ${found.mtimeMs}`
}
