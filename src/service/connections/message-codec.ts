import protobuf from 'protobufjs'
import type { BrowserAutomationDispatch } from '../../domain/browser-automation/automation-relay'
import {
  decodeWirePayload,
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'

/** What a client sends. Exactly one member is there in a message that makes sense. */
export interface ClientMessage {
  clientHello?: ClientHello
  request?: DecodedRequest
  requestPart?: { requestId: string; content: Uint8Array; isLast: boolean }
  eventReceipt?: { sequence: string }
}

export interface ClientHello {
  protocolMajor: number
  protocolMinor: number
  terminalVersion: string
  clientId: string
  deviceId: string
  deviceName: string
  capabilities: string[]
}

/** Beside these fields it has one member, named after the operation. */
export interface DecodedRequest extends Record<string, unknown> {
  requestId: string
  attachmentId: string
  idempotencyKey: string
}

export class MessageCodec {
  private readonly wireType = loadWireType(resolveProtocolSchemaPath())

  decode(payload: Uint8Array): ClientMessage {
    return decodeWirePayload(this.wireType, payload)
  }

  encodeHello(serviceHello: Record<string, unknown>): Uint8Array {
    return encodeWirePayload(this.wireType, { serviceHello })
  }

  /** `body` has at most one member. */
  encodeResponse(requestId: string, body: object = {}): Uint8Array {
    return this.encode('response', { requestId }, body)
  }

  encodeBrowserCommand(browserAutomationDispatch: BrowserAutomationDispatch): Uint8Array {
    return encodeWirePayload(this.wireType, { browserAutomationDispatch })
  }

  encodeEvent(sequence: number, body: object): Uint8Array {
    return this.encode('event', { sequence }, body)
  }

  /** A member given as bytes is a record that somebody else encoded: behind the other fields it needs no reading. */
  private encode(name: 'response' | 'event', head: object, body: object): Uint8Array {
    const [member, value] = Object.entries(body)[0] ?? []
    const field = this.wireType.fields[name]!.resolve()
    const type = field.resolvedType as protobuf.Type
    // It would be left out without a word.
    if (member && !type.fields[member]) throw new Error(`The schema has no ${name} "${member}".`)
    if (!member || !(value instanceof Uint8Array)) {
      return encodeWirePayload(this.wireType, { [name]: { ...head, ...body } })
    }
    const writer = protobuf.Writer.create().uint32(lengthDelimited(field)).fork()
    type.encode(type.fromObject(head), writer)
    return writer.uint32(lengthDelimited(type.fields[member]!)).bytes(value).ldelim().finish()
  }
}

function lengthDelimited(field: protobuf.Field): number {
  return (field.id << 3) | 2
}
