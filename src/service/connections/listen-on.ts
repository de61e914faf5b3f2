/*
 * Waits until a server listens on the path, then takes its own error listener off: later errors
 * are for the caller to handle.
 */
import { createServer, type Server } from 'node:net'

export function listenOn(path: string): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = createServer()
    server.once('error', reject)
    server.listen(path, () => resolve(server.off('error', reject)))
  })
}
