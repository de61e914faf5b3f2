import { once } from 'node:events'
import { createConnection } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { encodeFrame } from '../../infrastructure/wire/frame'
import {
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'

const LONGEST_START_MS = 30_000

/** Settles when the service greets a client. */
export async function untilServiceAnswers(socketPath: string): Promise<void> {
  const wireType = loadWireType(resolveProtocolSchemaPath())
  const hello = encodeFrame(encodeWirePayload(wireType, { clientHello: {} }))
  const deadline = AbortSignal.timeout(LONGEST_START_MS)
  while (!deadline.aborted) {
    const socket = createConnection(socketPath)
    try {
      socket.write(hello)
      await once(socket, 'data', { signal: deadline })
      return
    } catch {
      await sleep(20)
    } finally {
      socket.destroy()
    }
  }
  throw new Error('The installed service does not answer.')
}
