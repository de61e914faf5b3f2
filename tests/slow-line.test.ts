/*
 * Connects a client to a service through a relay whose speed the test can change, and checks that
 * a long transfer does not make the client give up the line. Both servers listen on sockets in one
 * temporary folder: one answers requests, the other carries bytes to and from it as a shared Line
 * object says. That object is changed after connecting, so the connection is made at full speed
 * and only the transfer is slow.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createConnection, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectClient } from '../src/infrastructure/testing/connect-client'
import { Connection } from '../src/service/connections/connection'
import { ConnectionAttempts } from '../src/service/connections/connection-attempts'
import { MessageCodec } from '../src/service/connections/message-codec'
import { serveClient } from '../src/service/connections/serve-client'
import { carry, type Line } from './remote/test-line'

/**
 * At the 1e5 bits per second set below, these 2,097,152 bits take about 21 seconds, which fits
 * into the 30 simulated ones.
 */
const long = Buffer.alloc(256 * 1024)

/** To a service that answers at once, whatever it is asked. */
async function connectOver(line: Line) {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const listen = async (name: string, serve: (socket: Socket) => void) => {
    const server = createServer(serve).listen(join(folder, name))
    onTestFinished(() => void server.close())
    // Without this wait a connection could be tried before the socket exists.
    await once(server, 'listening')
  }
  const codec = new MessageCodec()
  await listen('service', socket => {
    const connection = new Connection(socket)
    const identity = { serviceId: 'service', build: '' }
    serveClient(connection, codec, identity, new ConnectionAttempts(), ({ requestId, openFile }) =>
      connection.send(codec.encodeResponse(requestId, openFile ? { fileContent: { content: long } } : {})),
    )
  })
  await listen('line', near => {
    const far = createConnection(join(folder, 'service'))
    carry(near, far, line)
    carry(far, near, line)
  })
  return connectClient(join(folder, 'line'), 'here')
}

type Client = Awaited<ReturnType<typeof connectOver>>

test.each([
  ['request', (client: Client) => client.sendInput('pane', '1', long)],
  ['answer', (client: Client) => client.openFile('/a')],
])('a line on which parts of a long %s still arrive is not given up', async (_, ask) => {
  // setImmediate stays real, because the sockets need real turns of the event loop between the
  // steps of the faked clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const line: Line = { state: 'up', roundTripMs: 0, bitsPerSecond: Number.POSITIVE_INFINITY }
  const client = await connectOver(line)
  line.bitsPerSecond = 1e5
  // allSettled handles both promises at once, so a rejection during the loop is not reported as
  // unhandled.
  const asked = Promise.allSettled([ask(client), client.checkHealth(true)])
  for (let seconds = 0; seconds < 30; seconds += 0.1) {
    await vi.advanceTimersByTimeAsync(100)
    await othersHadTheirTurn()
  }
  expect(client.events).toEqual([])
  expect(await asked).toMatchObject([{ status: 'fulfilled' }, { status: 'fulfilled' }])
})
