/*
 * Puts a numbered call protocol on a socket to the session keeper. A call made with `ask` is
 * written as one frame and leaves a promise in a map under its number, and the message that comes
 * back with that number settles it. A call made with `tell` carries number 0 and leaves nothing
 * behind. Incoming chunks pass through the frame reader and the codec to `hear`, which settles a
 * call or passes an event on. The socket's `close` rejects what still waits, so no promise
 * outlives the connection.
 */
import { once } from 'node:events'
import { createConnection, type Socket } from 'node:net'
import { FrameReader } from '../../../infrastructure/wire/frame'
import { KEEPER_PROTOCOL } from '../../../infrastructure/wire/protocol-versions'
import type { KeeperEvent, KeeperLink } from '../../keeper-link'
import { Failure, timedOut } from '../../requests/failure'
import {
  type CallAnswer,
  type CallBody,
  type CallName,
  KeeperCodec,
  type KeeperFailure,
  type KeeperMessage,
} from './keeper-messages'

/** Rejects when no session keeper listens on the socket. */
export async function connectKeeper(socketPath: string): Promise<KeeperLink> {
  const socket = createConnection(socketPath)
  // `once` also rejects when `error` comes first, and so a failed connection reaches the caller.
  await once(socket, 'connect')
  const calls = new Calls(socket)
  // The link is handed out only after this answer. Events that arrive meanwhile are kept in
  // `unheard`.
  const { held, ...keeper } = await calls.ask('readState', {})
  return {
    keeper,
    held,
    open: terminal => calls.ask('open', terminal),
    input: (terminalId, data, marker) => calls.ask('input', { terminalId, data, marker }),
    resize: sizes => calls.ask('resize', { sizes }),
    configureAppearance: (terminalId, appearance) =>
      calls.ask('configureAppearance', { terminalId, appearance }),
    setScrollback: lines => calls.ask('setScrollback', { lines }),
    runsProgram: terminalId => calls.ask('findProgram', { terminalId }),
    // `alsoBehind` makes the other end call `holdsProgram` on the terminal instead of
    // `runsProgram`.
    holdsProgram: terminalId => calls.ask('findProgram', { terminalId, alsoBehind: true }),
    end: terminalId => calls.ask('end', { terminalId }),
    openView: (viewId, terminalId) => calls.ask('openView', { viewId, terminalId }),
    scrollView: (viewId, deltaRows) => calls.ask('scrollView', { viewId, deltaRows }),
    closeView: viewId => calls.tell('closeView', { viewId }),
    ready: viewId => calls.tell('ready', { viewId }),
    text: (terminalId, rows) => calls.ask('readText', { terminalId, rows }),
    hasPaneKey: (terminalId, key) => calls.ask('checkPaneKey', { terminalId, key }),
    keepNote: (terminalId, note) => calls.tell('keepNote', { terminalId, note }),
    acknowledge: eventId => calls.tell('acknowledge', { eventId }),
    endWhenEmpty: () => calls.tell('endWhenEmpty', {}),
    terminate: () => calls.ask('terminate', {}),
    onEvent: listener => calls.onEvent(listener),
    onClosed: listener => calls.onClosed(listener),
    // This leads to `close` as well, so calls still waiting are rejected and the closed listeners
    // run.
    close: () => socket.destroy(),
  }
}

/** Brings answers to those who asked. What comes without a call's number is an event. */
class Calls {
  private readonly codec = new KeeperCodec()
  /**
   * With `never` as the parameter, the resolvers of all answer types fit into one map.
   */
  private readonly waiting = new Map<number, { resolve(answer: never): void; reject(error: Error): void }>()
  private readonly eventListeners = new Set<(event: KeeperEvent) => void>()
  private readonly closedListeners = new Set<() => void>()
  private unheard: KeeperEvent[] = []
  /**
   * Raised before use, so the first call is 1 and 0 stays free for messages that belong to no
   * call.
   */
  private lastCallId = 0

  constructor(private readonly socket: Socket) {
    const reader = new FrameReader(KEEPER_PROTOCOL)
    socket.on('data', chunk => {
      try {
        for (const payload of reader.read(chunk)) this.hear(this.codec.decode(payload))
      } catch (error) {
        console.error('The session keeper sent something unreadable:', error)
        socket.destroy()
      }
    })
    // It is followed by `close`, where everybody who waits hears of it.
    socket.on('error', () => {})
    socket.on('close', () => {
      for (const { reject } of this.waiting.values()) reject(timedOut())
      this.waiting.clear()
      for (const listener of this.closedListeners) listener()
    })
  }

  ask<Name extends CallName>(name: Name, body: CallBody<Name>): Promise<CallAnswer<Name>> {
    // After `close` nothing would settle a new entry in the map, so the call has to fail here.
    if (this.socket.destroyed) return Promise.reject(timedOut())
    this.lastCallId += 1
    this.socket.write(this.codec.encodeCall(name, body, this.lastCallId))
    // An answer is read in a later turn of the event loop at the earliest, so it cannot come
    // before this entry.
    return new Promise((resolve, reject) => this.waiting.set(this.lastCallId, { resolve, reject }))
  }

  tell<Name extends CallName>(name: Name, body: CallBody<Name>): void {
    if (!this.socket.destroyed) this.socket.write(this.codec.encodeCall(name, body, 0))
  }

  onEvent(listener: (event: KeeperEvent) => void): () => void {
    this.eventListeners.add(listener)
    const { unheard } = this
    // Emptied at once, so that a second listener added in the same turn does not announce the same
    // events again.
    this.unheard = []
    // The caller gets to know the terminals before it hears of them.
    queueMicrotask(() => {
      for (const event of unheard) this.announce(event)
    })
    return () => this.eventListeners.delete(listener)
  }

  onClosed(listener: () => void): () => void {
    // A late listener is still told, and in either case only after `onClosed` has returned.
    if (this.socket.closed) queueMicrotask(listener)
    else this.closedListeners.add(listener)
    return () => this.closedListeners.delete(listener)
  }

  private hear(message: KeeperMessage | undefined): void {
    if (!message) return
    const { callId, kind, body } = message
    if (callId === 0) {
      // A body `{ viewId, frame }` of kind `frame` becomes `{ kind: 'frame', viewId, frame }`,
      // which reverses `encodeEvent`.
      const event = { kind, ...(body as object) } as KeeperEvent
      if (this.eventListeners.size === 0) this.unheard.push(event)
      else this.announce(event)
      return
    }
    const call = this.waiting.get(callId)
    // Removed before it is settled, so a second answer with this number finds no call and is
    // ignored.
    this.waiting.delete(callId)
    if (kind === 'failure') {
      const { code, message } = body as KeeperFailure
      call?.reject(new Failure(code, message))
    } else {
      call?.resolve(body as never)
    }
  }

  /** A fault of one listener must not cost the answers that come behind the event. */
  private announce(event: KeeperEvent): void {
    for (const listener of this.eventListeners) {
      try {
        listener(event)
      } catch (error) {
        console.error(`The event ${event.kind} of the session keeper met a fault:`, error)
      }
    }
  }
}
