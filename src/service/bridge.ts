import { once } from 'node:events'
import { createConnection, type Socket } from 'node:net'
import { homedir } from 'node:os'
import { pipeline } from 'node:stream/promises'
import { errorMessage } from '../domain/error-message'
import { nameProcess } from '../infrastructure/name-process'
import { servicePaths } from './service-paths'

/** Copies bytes between the standard streams and the service, until either side ends. */
export async function bridgeToService(): Promise<void> {
  nameProcess('quilfen-bridge')
  const socket = await reachService()
  await Promise.race([pipeline(process.stdin, socket), pipeline(socket, process.stdout)])
  process.exit()
}

async function reachService(): Promise<Socket> {
  try {
    return await connect()
  } catch {
    const { startStoppedService } = await import('./installation/start-stopped-service')
    await startStoppedService(homedir())
    return connect()
  }
}

async function connect(): Promise<Socket> {
  const socket = createConnection(servicePaths(homedir()).socket)
  await once(socket, 'connect').catch(error => {
    // Clients know by these words that the service may just be starting.
    throw new Error(`connect service socket: ${errorMessage(error)}`)
  })
  return socket
}
