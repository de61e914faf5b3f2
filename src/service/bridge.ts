import { once } from 'node:events'
import { createConnection } from 'node:net'
import { homedir } from 'node:os'
import { pipeline } from 'node:stream/promises'
import { errorMessage } from '../domain/error-message'
import { servicePaths } from './service-paths'

/** Copies bytes between the standard streams and the service, until either side ends. */
export async function bridgeToService(): Promise<void> {
  const socket = createConnection(servicePaths(homedir()).socket)
  try {
    await once(socket, 'connect')
  } catch (error) {
    // Clients know by these words that the service may just be starting.
    throw new Error(`connect service socket: ${errorMessage(error)}`)
  }
  await Promise.race([pipeline(process.stdin, socket), pipeline(socket, process.stdout)])
  process.exit()
}
