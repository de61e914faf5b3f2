/*
 * Checks that dialling keeps waiting for a slow address after it has begun to try the next one.
 * The mocks leave no system proxy and give every name two addresses: the loopback first, then one
 * from the range reserved for documentation. A child process plays the slow server, and the socket
 * has to end at the loopback.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect, onTestFinished, test, vi } from 'vitest'
import { dial } from './dial'

vi.mock('./system-proxy', () => ({ systemProxyFor: async () => undefined }))
vi.mock('node:dns/promises', () => ({
  lookup: async () => [
    { address: '127.0.0.1', family: 4 },
    { address: '2001:db8::1', family: 6 },
  ],
}))

/** Its queue of connections is full until it wakes, and the system asks anew after a second, as on a slow line. */
const SLOW_SERVER = `
  const { connect, createServer } = require('node:net')
  const server = createServer().listen({ port: 0, host: '127.0.0.1', backlog: 1 }, () => {
    const { port } = server.address()
    for (let count = 0; count < 3; count++) connect(port, '127.0.0.1')
    process.nextTick(() => {
      require('node:fs').writeSync(1, String(port))
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 900)
    })
  })`

test('a server that answers late is reached, also when its next address is not', async () => {
  const server = spawn(process.execPath, ['-e', SLOW_SERVER], { stdio: ['ignore', 'pipe', 'inherit'] })
  onTestFinished(() => void server.kill())
  // The child writes its port synchronously and then blocks its only thread for 900 ms, so the
  // dialling begins while nothing there accepts connections.
  const [port] = await once(server.stdout, 'data')
  const socket = await dial(undefined, 'far.test', Number(port))
  expect(socket.remoteAddress).toBe('127.0.0.1')
  socket.destroy()
})
