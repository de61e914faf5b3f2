import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'

/** An ssh that is to listen there may still be logging in, and meanwhile the port looks free to everybody. */
const reserved = new Set<number>()

/** Gives the wished port if nobody has it, else any free one. It stays reserved until it is given back. */
export async function availableLoopbackPort(wished = 0): Promise<number> {
  let port = wished && (await findPort(wished))
  while (!port || reserved.has(port)) port = await findPort(0)
  reserved.add(port)
  return port
}

export function giveBackLoopbackPort(port: number): void {
  reserved.delete(port)
}

/** For 0 the system chooses. Undefined when the port is taken, or not for everybody to open. */
async function findPort(wished: number): Promise<number | undefined> {
  const server = createServer()
  try {
    await once(server.listen(wished, '127.0.0.1'), 'listening')
  } catch (error) {
    if (wished) return undefined
    throw error
  }
  const { port } = server.address() as AddressInfo
  await new Promise(closed => server.close(closed))
  return port
}
