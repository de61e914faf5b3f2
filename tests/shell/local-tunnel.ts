/*
 * Runs a small SOCKS 5 server on a free local port: it accepts a client without authentication,
 * grants whatever connection it asks for, and pipes the bytes to the given port.
 */
import { type AddressInfo, connect, createServer } from 'node:net'

/** A SOCKS proxy behind which every name leads to one port of this computer. */
export async function openLocalTunnel(port: number): Promise<{ port: number; close(): void }> {
  const server = createServer(client => {
    client.on('error', () => {})
    client.once('data', () => client.write(Buffer.from([5, 0])))
    // The outer handler sees the greeting and waits for the next chunk, the connection request.
    // Its target is not read, which is why every name leads to the same port.
    client.once('data', () =>
      client.once('data', () => {
        const far = connect(port, '127.0.0.1')
        far.on('error', () => client.destroy())
        client.write(Buffer.from([5, 0, 0, 1, 0, 0, 0, 0, 0, 0]))
        client.pipe(far).pipe(client)
      }),
    )
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  // Closing ends the listening; connections that are already open go on until one side ends them.
  return { port: (server.address() as AddressInfo).port, close: () => void server.close() }
}
