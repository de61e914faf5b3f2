import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import { createConnection } from 'node:net'
import { hostname } from 'node:os'
import type { Duplex } from 'node:stream'
import type { BrowserAutomationDispatch } from '../../domain/browser-automation/automation-relay'
import { toError } from '../../domain/error-message'
import type { ServiceIdentity } from '../../domain/machines/connecting'
import type { ServiceEvent } from '../../domain/service/service-event'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { ClientIdentity } from '../client-identity'
import { freeMemory } from '../free-memory'
import { REQUIRED_CAPABILITIES } from '../wire/capabilities'
import { FrameReader, framePieces, MAX_PAYLOAD_LENGTH } from '../wire/frame'
import { PROTOCOL_MAJOR, PROTOCOL_MINOR } from '../wire/protocol-versions'
import { decodeWirePayload, encodeWirePayload, loadWireType } from '../wire/wire-message'
import { cutExcess, SHORTEST_EXCESS } from './cut-excess'
import { HEALTH_CHECK_TIMEOUT_MS, HealthCheck } from './health-check'
import { type DecodedEvent, mapEvent } from './map-event'
import { PieceSize } from './piece-size'
import { refuseCountless, SHORTEST_COUNTLESS } from './refuse-countless'
import { type Reply, type ReplyBodies, responseBody, soundReply } from './replies'
import { TimeShare } from './time-share'

const HANDSHAKE_TIMEOUT_MS = 10_000
const REQUEST_TIMEOUT_MS = 30_000
/** The longest message takes nearly as long at 300 kbit/s. */
const LONGEST_ARRIVAL_MS = 10 * 60_000
/** For keys, which wait behind a piece of a file, and for connections without an attachment, which carry files alone. */
const LONGEST_PIECE_MS = 1000
const LONGEST_PIECE_ALONE_MS = 10_000
/** What a terminal is sent comes whole: its order would be lost. */
const LONGEST_INPUT_BYTES = 260 * 1024
/** Of what a request holds beside a piece of a file. */
const LONGEST_HEAD_BYTES = 4096
/** The echo of a key needs no receipt of its own. */
const CONFIRMED_BYTES = 4096

interface Published {
  event: [ServiceEvent]
  /** Each snapshot that has been asked for, whoever has asked. */
  snapshot: [ServiceSnapshot]
  'browser-automation': [BrowserAutomationDispatch]
}

/** What a service sends, as the schema decodes it. At most one member is there. */
interface IncomingMessage {
  serviceHello?: ServiceHello
  response?: Reply
  browserAutomationDispatch?: BrowserAutomationDispatch
  event?: DecodedEvent
}

interface ServiceHello extends ServiceIdentity {
  protocolMajor: number
  protocolMinor: number
}

interface Waiting<Value> {
  resolve(value: Value): void
  reject(error: Error): void
  timer: NodeJS.Timeout
}

/** A request's one member, named after the operation, with its fields. */
type RequestBody = Record<string, object>

/**
 * The client's end of one connection to a service. At the first sign that it is broken it is given up as a whole:
 * every waiting request fails and a "disconnected" event is published. The service's terminals run on.
 */
export class ServiceConnection extends EventEmitter<Published> {
  /** Everything that the service said it can do. Empty while not connected. */
  capabilities: ReadonlySet<string> = new Set()
  /** What its snapshots call the machine, whatever the service itself says there. */
  machineId = ''
  /** Of what is read. */
  readonly pieces: PieceSize
  /** Most texts shrink on the way, so they tell nothing of how quickly a picture comes. */
  readonly textPieces: PieceSize

  /** Of what is sent: many lines carry far less to the service than back. */
  private readonly parts: PieceSize
  private readonly wireType
  private stream: Duplex | undefined
  private hello: Waiting<ServiceIdentity> | undefined
  private readonly pending = new Map<string, Waiting<Reply> & { askedAt: number }>()
  private health: HealthCheck | undefined
  private unconfirmedBytes = 0

  constructor(
    schemaPath: string,
    private readonly identity: ClientIdentity,
  ) {
    super()
    this.wireType = loadWireType(schemaPath)
    const longestMs = identity.attachmentId === '' ? LONGEST_PIECE_ALONE_MS : LONGEST_PIECE_MS
    this.pieces = new PieceSize(longestMs)
    this.textPieces = new PieceSize(longestMs)
    this.parts = new PieceSize(longestMs)
  }

  async connect(socketPath: string, terminalVersion: string): Promise<ServiceIdentity> {
    this.refuseSecondStream()
    const socket = createConnection(socketPath)
    try {
      await once(socket, 'connect')
      return await this.connectStream(socket, terminalVersion)
    } catch (error) {
      socket.destroy()
      throw error
    }
  }

  /** @param limitMs for all that has to happen on the way before the service answers */
  async connectStream(
    stream: Duplex,
    terminalVersion: string,
    limitMs = HANDSHAKE_TIMEOUT_MS,
  ): Promise<ServiceIdentity> {
    this.refuseSecondStream()
    // A former stream that was destroyed may not have told of its end yet.
    this.close()
    this.stream = stream
    this.listen(stream)
    const identity = await this.shakeHands(terminalVersion, limitMs)
    // What ended the connection may have come in one piece with the hello.
    if (this.stream !== stream || stream.destroyed) throw new Error('Service connection closed.')
    return identity
  }

  /** Sends one request whose reply has the body `key`. */
  async read<Key extends keyof ReplyBodies>(
    body: RequestBody,
    key: Key,
    timeoutMs?: number,
  ): Promise<ReplyBodies[Key]> {
    return responseBody(await this.request(body, '', timeoutMs), key)
  }

  /** Sends one mutation whose reply has the body `key`. */
  async change<Key extends keyof ReplyBodies>(body: RequestBody, key: Key): Promise<ReplyBodies[Key]> {
    return responseBody(await this.request(body, randomUUID()), key)
  }

  /** Sends one mutation whose reply has no body. */
  async perform(body: RequestBody, timeoutMs?: number): Promise<void> {
    await this.request(body, randomUUID(), timeoutMs)
  }

  /** The whole reply. Mutations carry a key of their own, all other requests none. */
  async request(body: RequestBody, idempotencyKey = '', timeoutMs = REQUEST_TIMEOUT_MS): Promise<Reply> {
    const requestId = randomUUID()
    const { attachmentId } = this.identity
    const whole = this.encode({ request: { requestId, attachmentId, idempotencyKey, ...body } })
    const isShort = whole.length <= Math.max(LONGEST_INPUT_BYTES, this.parts.bytes + LONGEST_HEAD_BYTES)
    // What no frame can hold is refused there.
    const isWhole = isShort || whole.length > MAX_PAYLOAD_LENGTH || !this.capabilities.has('request-parts-v1')
    if (isWhole) return this.ask(requestId, whole, timeoutMs)
    for (let offset = 0; ; ) {
      const content = whole.subarray(offset, offset + this.parts.bytes)
      offset += content.length
      const isLast = offset === whole.length
      const begunAt = performance.now()
      const part = this.encode({ requestPart: { requestId, content, isLast } })
      const reply = await this.ask(requestId, part, timeoutMs)
      if (isLast) return reply
      this.parts.learn(content.length, begunAt)
    }
  }

  private ask(requestId: string, payload: Uint8Array, timeoutMs: number): Promise<Reply> {
    return new Promise((resolve, reject) => {
      this.send(payload)
      const timer = setTimeout(() => this.disconnect(new Error('Service request timed out.')), timeoutMs)
      this.pending.set(requestId, { resolve, reject, timer, askedAt: performance.now() })
    })
  }

  /** No answer can overtake a long message that is still arriving, here or there. */
  private waitLonger(): void {
    for (const { timer, askedAt } of this.pending.values()) {
      if (performance.now() - askedAt < LONGEST_ARRIVAL_MS) timer.refresh()
    }
  }

  /** Settles when the probe has ended. A failed probe ends the connection. */
  async checkHealth(force = false, timeoutMs = HEALTH_CHECK_TIMEOUT_MS): Promise<void> {
    if (this.isOpen()) await this.health?.check(force, timeoutMs)
  }

  /** For connections that lead over the network when the computer has none. */
  abandonOffline(): void {
    this.disconnect(new Error('The network is offline.'))
  }

  /** Ends the connection without an event. */
  close(): void {
    this.release(new Error('Service connection closed.'))
  }

  /** `refusal` is for requests whose answers can no longer come. */
  private disconnect(error: Error, refusal = error): void {
    const wasConnected = this.stream !== undefined
    this.release(error, refusal)
    if (wasConnected) this.emit('event', { kind: 'disconnected', reason: error.message })
  }

  private release(error: Error, refusal = error): void {
    const { stream, hello, pending } = this
    const waiting = [...pending.values()]
    this.health?.stop()
    this.health = undefined
    this.stream = undefined
    this.hello = undefined
    this.capabilities = new Set()
    pending.clear()
    stream?.destroy()
    clearTimeout(hello?.timer)
    hello?.reject(error)
    for (const { reject, timer } of waiting) {
      clearTimeout(timer)
      reject(refusal)
    }
  }

  private isOpen(): boolean {
    return this.stream !== undefined && !this.stream.destroyed
  }

  private refuseSecondStream(): void {
    if (this.isOpen()) throw new Error('The service connection is already open.')
  }

  private listen(stream: Duplex): void {
    const frames = new FrameReader()
    const share = new TimeShare()
    const disconnect = (error: unknown, refusal?: Error) => {
      if (this.stream === stream) this.disconnect(toError(error), refusal)
    }
    stream.on('data', (chunk: Buffer) => {
      if (this.stream !== stream) return
      const usedBefore = process.cpuUsage()
      let isWithinMessage = true
      try {
        for (const payload of frames.read(chunk)) {
          isWithinMessage = false
          // So the service says that a long message of ours is arriving there.
          if (payload.length === 0) this.waitLonger()
          if (payload.length >= SHORTEST_COUNTLESS) refuseCountless(this.wireType, payload)
          const fields = decodeWirePayload(this.wireType, payload)
          if (payload.length >= SHORTEST_EXCESS) cutExcess(fields)
          const message: IncomingMessage = fields
          this.handle(message)
          if (this.stream !== stream) return
          if (message.event) this.confirm(message.event, payload.length)
        }
        if (isWithinMessage) this.waitLonger()
        freeMemory(chunk)
      } catch (error) {
        disconnect(error)
      }
      const waitMs = share.spend(process.cpuUsage(usedBefore))
      if (waitMs === undefined) return
      stream.pause()
      setTimeout(() => stream.resume(), waitMs)
    })
    // How ssh or the system puts it tells nothing to somebody who has just pressed "Save".
    stream.on('error', cause =>
      disconnect(cause, new Error('The connection closed before the machine had answered.', { cause })),
    )
    stream.on('end', () => disconnect(new Error('Service connection ended.')))
    stream.on('close', () => disconnect(new Error('Service connection closed.')))
  }

  private shakeHands(terminalVersion: string, limitMs: number): Promise<ServiceIdentity> {
    const answered = new Promise<ServiceIdentity>((resolve, reject) => {
      const timer = setTimeout(() => this.disconnect(new Error('Service handshake timed out.')), limitMs)
      this.hello = { resolve, reject, timer }
    })
    const clientHello = {
      protocolMajor: PROTOCOL_MAJOR,
      protocolMinor: PROTOCOL_MINOR,
      terminalVersion,
      clientId: randomUUID(),
      deviceId: this.identity.deviceId,
      deviceName: hostname(),
      capabilities: REQUIRED_CAPABILITIES,
    }
    try {
      this.send(this.encode({ clientHello }))
    } catch (error) {
      this.disconnect(toError(error))
    }
    return answered
  }

  private encode(message: Record<string, unknown>): Uint8Array {
    return encodeWirePayload(this.wireType, message)
  }

  private send(payload: Uint8Array): void {
    if (!this.isOpen()) throw new Error('Service is disconnected.')
    for (const piece of framePieces(payload)) this.stream?.write(piece)
  }

  private handle(message: IncomingMessage): void {
    if (message.serviceHello) this.acceptHello(message.serviceHello)
    if (message.response) this.settle(message.response)
    if (message.browserAutomationDispatch) {
      this.emit('browser-automation', message.browserAutomationDispatch)
    }
    const event = message.event && mapEvent(message.event)
    if (event) this.emit('event', event)
  }

  /** The service sends further pictures by what has arrived, since it cannot see how much the line still holds. */
  private confirm({ sequence }: DecodedEvent, bytes: number): void {
    if (!this.capabilities.has('event-receipts-v1')) return
    this.unconfirmedBytes += bytes
    if (this.unconfirmedBytes < CONFIRMED_BYTES) return
    this.unconfirmedBytes = 0
    this.send(this.encode({ eventReceipt: { sequence } }))
  }

  private acceptHello(hello: ServiceHello): void {
    const waiting = this.hello
    if (!waiting) return
    const { protocolMajor, serviceId, serviceVersion, os, architecture, capabilities } = hello
    const missing = REQUIRED_CAPABILITIES.filter(name => !capabilities.includes(name))
    if (protocolMajor !== PROTOCOL_MAJOR || missing.length > 0) {
      const names = missing.length > 0 ? `: ${missing.join(', ')}` : ''
      this.release(new Error(`Service protocol mismatch${names}.`))
      return
    }
    clearTimeout(waiting.timer)
    this.hello = undefined
    this.capabilities = new Set(capabilities)
    this.machineId = serviceId
    this.unconfirmedBytes = 0
    if (this.capabilities.has('event-receipts-v1')) this.send(this.encode({ eventReceipt: {} }))
    this.health = new HealthCheck(
      timeoutMs => this.request({ getServiceSettings: {} }, '', timeoutMs),
      error => this.disconnect(error),
    )
    waiting.resolve({ serviceId, serviceVersion, os, architecture, capabilities })
  }

  private settle(reply: Reply): void {
    const waiting = this.pending.get(reply.requestId)
    if (!waiting) return
    this.pending.delete(reply.requestId)
    clearTimeout(waiting.timer)
    this.health?.noteReply()
    if (reply.snapshot) reply.snapshot.serviceId = this.machineId
    if (reply.error?.message) {
      waiting.reject(serviceError(reply.error))
      return
    }
    const sound = soundReply(reply)
    if (sound.snapshot) this.emit('snapshot', sound.snapshot)
    waiting.resolve(sound)
  }
}

/** The rest of the client knows expected failures by the service's code, which becomes the error's name. */
function serviceError({ code, message }: { code: string; message: string }): Error {
  const error = new Error(message)
  error.name = code || 'ServiceError'
  return error
}
