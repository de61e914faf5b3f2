import { createConnection } from 'node:net'
import { addAbortSignal } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import type protobuf from 'protobufjs'
import { encodeFrame, FrameReader } from '../../infrastructure/wire/frame'
import {
  decodeWirePayload,
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'

const LONGEST_START_MS = 30_000

/** Settles when the service greets a client, with the build that it names. */
export async function untilServiceAnswers(socketPath: string): Promise<string> {
  const wireType = loadWireType(resolveProtocolSchemaPath())
  const deadline = AbortSignal.timeout(LONGEST_START_MS)
  while (!deadline.aborted) {
    try {
      return await greet(socketPath, wireType, deadline)
    } catch {
      await sleep(20)
    }
  }
  throw new Error('The installed service does not answer.')
}

async function greet(socketPath: string, wireType: protobuf.Type, deadline: AbortSignal): Promise<string> {
  const socket = addAbortSignal(deadline, createConnection(socketPath))
  socket.write(encodeFrame(encodeWirePayload(wireType, { clientHello: {} })))
  const frames = new FrameReader()
  // Leaving the loop closes the socket.
  for await (const chunk of socket) {
    for (const payload of frames.read(chunk)) {
      const { serviceHello } = decodeWirePayload(wireType, payload) as { serviceHello: { build: string } }
      return serviceHello.build
    }
  }
  throw new Error('The service closed the connection.')
}
