import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'

/**
 * Whether this computer and the machine have one loopback address, as a container may, or another account here. Its SSH
 * address does not tell: one on this computer may lead on to a virtual machine. But such a machine sees our ports.
 */
export async function sharesLoopback(machine: ServiceClient): Promise<boolean> {
  const server = createServer().listen(0, '127.0.0.1')
  try {
    await once(server, 'listening')
    return (await machine.listListeningPorts()).includes((server.address() as AddressInfo).port)
  } finally {
    server.close()
  }
}
