import type { Socket } from 'node:net'
import type { ConnectionFailure } from './proxy-messages'
import { readBytes } from './read-from-socket'

/** The answers of SOCKS 5 that name a reason. */
const REFUSALS: Record<number, ConnectionFailure> = {
  3: 'ERR_ADDRESS_UNREACHABLE',
  4: 'ERR_NAME_NOT_RESOLVED',
  5: 'ERR_CONNECTION_REFUSED',
  6: 'ERR_CONNECTION_TIMED_OUT',
}

export class SocksRefusal extends Error {
  constructor(readonly failure: ConnectionFailure) {
    super(failure)
  }
}

/** Asks a SOCKS 5 proxy for a connection. The other end looks up the name. */
export async function connectThroughSocks(socket: Socket, host: string, port: number): Promise<void> {
  socket.write(Buffer.from([5, 1, 0]))
  const [version, method] = await readBytes(socket, 2)
  if (version !== 5 || method !== 0) throw new SocksRefusal('ERR_CONNECTION_REFUSED')
  const name = Buffer.from(host)
  socket.write(
    Buffer.concat([Buffer.from([5, 1, 0, 3, name.length]), name, Buffer.from([port >> 8, port & 255])]),
  )
  const [, reply, , addressType] = await readBytes(socket, 4)
  if (reply !== 0) throw new SocksRefusal(REFUSALS[reply!] ?? 'ERR_ADDRESS_UNREACHABLE')
  // The address that the proxy has bound says nothing to us.
  const addressLength = addressType === 4 ? 16 : addressType === 3 ? (await readBytes(socket, 1))[0]! : 4
  await readBytes(socket, addressLength + 2)
}
