/*
 * Defines which calls the service can make and turns messages into bytes and back for both ends of
 * the link. The types of bodies and answers are derived from `KeeperCalls`, so the asking side and
 * the handlers are checked against one table. In the codec a message is an object with a call
 * number and a field named after its kind. It is encoded by the wire schema and then framed, while
 * `decode` expects a payload already taken out of its frame.
 */
import type { InputMarker, TerminalAppearance } from '../../../domain/terminals/terminal-requests'
import { encodeFrame } from '../../../infrastructure/wire/frame'
import { KEEPER_PROTOCOL } from '../../../infrastructure/wire/protocol-versions'
import {
  decodeWirePayload,
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../../infrastructure/wire/wire-message'
import type { HeldTerminal, KeeperEvent, NewTerminal, RunningKeeper } from '../../keeper-link'

/** What the service can ask of the keeper, by the names of the schema. */
export interface KeeperCalls {
  readState(body: object): RunningKeeper & { held: HeldTerminal[] }
  open(body: NewTerminal): void
  input(body: { terminalId: string; data: Uint8Array; marker?: InputMarker | null }): void
  resize(body: { sizes: readonly { terminalId: string; rows: number; columns: number }[] }): void
  configureAppearance(body: { terminalId: string; appearance: TerminalAppearance }): void
  setScrollback(body: { lines: number }): void
  findProgram(body: { terminalId: string; alsoBehind?: boolean }): boolean
  end(body: { terminalId: string }): void
  openView(body: { viewId: string; terminalId: string }): Uint8Array
  /**
   * The number of rows travels as text, and `serveLink` converts it with `Number`.
   */
  scrollView(body: { viewId: string; deltaRows: string }): Uint8Array
  closeView(body: { viewId: string }): void
  ready(body: { viewId: string }): void
  readText(body: { terminalId: string; rows: number }): string
  checkPaneKey(body: { terminalId: string; key: string }): boolean
  keepNote(body: { terminalId: string; note: string }): void
  acknowledge(body: { eventId: string }): void
  endWhenEmpty(body: object): void
  terminate(body: object): void
}

export type CallName = keyof KeeperCalls
/**
 * For `readText` this gives `{ terminalId, rows }`, and `CallAnswer` gives `string`.
 */
export type CallBody<Name extends CallName> = Parameters<KeeperCalls[Name]>[0]
export type CallAnswer<Name extends CallName> = ReturnType<KeeperCalls[Name]>

/** The messages that carry an answer. Calls without a value are answered by `done`. */
const ANSWERS: Partial<Record<CallName, string>> = {
  readState: 'state',
  findProgram: 'runsProgram',
  openView: 'snapshot',
  scrollView: 'snapshot',
  readText: 'text',
  checkPaneKey: 'hasPaneKey',
}

export interface KeeperFailure {
  code: string
  message: string
}

export interface KeeperMessage {
  callId: number
  kind: string
  /**
   * Its shape depends on `kind`, so whoever receives it casts it after looking at the kind.
   */
  body: unknown
}

/** Writes messages in their frames, ready for the socket, and reads them without. */
export class KeeperCodec {
  private readonly wireType = loadWireType(resolveProtocolSchemaPath(), 'KeeperMessage')

  encodeCall<Name extends CallName>(name: Name, body: CallBody<Name>, callId: number): Buffer {
    // A `resize` with number 5 becomes `{ callId: 5, resize: { sizes } }`.
    return this.encode({ callId, [name]: body })
  }

  encodeAnswer(name: CallName, answer: unknown, callId: number): Buffer {
    // `??` replaces only null and undefined, so a `findProgram` that finds nothing is sent as
    // `runsProgram: false`, while `open` is sent as `done: {}`.
    return this.encode({ callId, [ANSWERS[name] ?? 'done']: answer ?? {} })
  }

  encodeFailure(failure: KeeperFailure, callId: number): Buffer {
    return this.encode({ callId, failure })
  }

  encodeEvent({ kind, ...body }: KeeperEvent): Buffer {
    return this.encode({ [kind]: body })
  }

  /** Undefined for a message that only newer programs know. */
  decode(payload: Uint8Array): KeeperMessage | undefined {
    const { callId, ...message } = decodeWirePayload(this.wireType, payload)
    // The key decides and not its value, so an answer of `false` still has a kind.
    const [kind] = Object.keys(message)
    return kind === undefined ? undefined : { callId: callId as number, kind, body: message[kind] }
  }

  private encode(message: Record<string, unknown>): Buffer {
    return encodeFrame(encodeWirePayload(this.wireType, message), KEEPER_PROTOCOL)
  }
}
