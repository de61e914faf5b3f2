/*
 * Runs the calls that arrive on one socket against the keeper and sends the keeper's events back
 * over it. Each payload is decoded and given to the handler named by its kind, whose result or
 * error goes out under the number of the call. Plain results are written before the next payload
 * is handled, promises when they settle, so answers may overtake each other. The map of views
 * belongs to this connection, while the keeper comes from outside.
 */
import type { Socket } from 'node:net'
import { errorMessage } from '../../../domain/error-message'
import { FrameReader } from '../../../infrastructure/wire/frame'
import { KEEPER_PROTOCOL } from '../../../infrastructure/wire/protocol-versions'
import { entityNotFound, Failure, notAvailable } from '../../requests/failure'
import type { View } from '../pictures/view'
import type { Keeper } from '../terminals/keeper'
import type { Terminal } from '../terminals/terminal'
import type { CallAnswer, CallBody, CallName, KeeperCodec, KeeperMessage } from './keeper-messages'

/**
 * A call added to `KeeperCalls` without a handler here does not compile.
 */
type Handlers = { [Name in CallName]: (body: CallBody<Name>) => CallAnswer<Name> | Promise<CallAnswer<Name>> }

/** Answers one service. Its views end with the connection, the terminals do not. */
export function serveLink(socket: Socket, keeper: Keeper, codec: KeeperCodec, endKeeper: () => void): void {
  // The terminal is kept beside its view because closing goes through it, and because `openView`
  // compares it.
  const views = new Map<string, { view: View; terminal: Terminal }>()
  const closeView = (viewId: string) => {
    const open = views.get(viewId)
    open?.terminal.closeView(open.view)
    views.delete(viewId)
  }
  const handlers: Handlers = {
    readState: () => ({ processId: process.pid, program: process.argv[1] ?? '', held: keeper.held }),
    open: request => keeper.open(request),
    input({ terminalId, data, marker }) {
      // A falsy result becomes the `INPUT_FULL` failure.
      if (!keeper.find(terminalId).input(data, marker ?? undefined)) throw inputFull()
    },
    resize: ({ sizes }) => keeper.resize(sizes),
    configureAppearance: ({ terminalId, appearance }) => keeper.find(terminalId).configure(appearance),
    setScrollback: ({ lines }) => keeper.setScrollback(lines),
    findProgram({ terminalId, alsoBehind }) {
      const terminal = keeper.find(terminalId)
      return alsoBehind ? terminal.holdsProgram() : terminal.runsProgram()
    },
    end: ({ terminalId }) => keeper.end(terminalId),
    openView({ viewId, terminalId }) {
      // Looked up before the old view is closed, so a lookup that throws leaves that view open.
      const terminal = keeper.find(terminalId)
      const open = views.get(viewId)
      // Opening a view again on the same terminal keeps it and gives a new snapshot. On another
      // terminal the old view is closed first, so an id stands for one view at a time.
      if (open?.terminal === terminal) return open.view.snapshot()
      closeView(viewId)
      const view = terminal.openView(frame => send(codec.encodeEvent({ kind: 'frame', viewId, frame })))
      views.set(viewId, { view, terminal })
      return view.snapshot()
    },
    scrollView({ viewId, deltaRows }) {
      const open = views.get(viewId)
      if (!open) throw entityNotFound()
      return open.view.scroll(Number(deltaRows))
    },
    closeView: ({ viewId }) => closeView(viewId),
    ready: ({ viewId }) => views.get(viewId)?.view.ready(),
    readText: ({ terminalId, rows }) => keeper.find(terminalId).text(rows),
    checkPaneKey: ({ terminalId, key }) => keeper.find(terminalId).hasPaneKey(key),
    keepNote({ terminalId, note }) {
      keeper.find(terminalId).note = note
    },
    acknowledge: ({ eventId }) => keeper.acknowledge(eventId),
    // `void` lets the handler return at once. The call is answered now, and `endKeeper` runs when
    // the promise resolves.
    endWhenEmpty: () => void keeper.whenUnused().then(endKeeper),
    terminate: () => keeper.endAll(),
  }

  const send = (message: Buffer) => {
    // A promise may settle after the service has gone, and its answer is then dropped.
    if (!socket.destroyed) socket.write(message)
  }
  const answer = ({ callId, kind, body }: KeeperMessage) => {
    const name = kind as CallName
    const reply = (result: unknown) => {
      // Number 0 comes from `tell`, where nobody waits for a reply.
      if (callId > 0) send(codec.encodeAnswer(name, result, callId))
      // Comes after the answer is written. When `endAll` throws or rejects, `refuse` runs instead
      // and the keeper is not ended.
      if (name === 'terminate') endKeeper()
    }
    const refuse = (error: unknown) => {
      if (!(error instanceof Failure)) console.error(`The call ${name} failed:`, error)
      const code = error instanceof Failure ? error.code : ''
      if (callId > 0) send(codec.encodeFailure({ code, message: errorMessage(error) }, callId))
    }
    try {
      const handle = handlers[name] as ((body: unknown) => unknown) | undefined
      if (!handle) throw notAvailable(kind)
      // An error thrown here or while the answer is encoded reaches `refuse` through the catch, a
      // rejected promise through `then`.
      const result = handle(body)
      // Only what has to wait is answered out of turn.
      if (result instanceof Promise) result.then(reply, refuse)
      else reply(result)
    } catch (error) {
      refuse(error)
    }
  }

  const reader = new FrameReader(KEEPER_PROTOCOL)
  socket.on('data', chunk => {
    try {
      for (const payload of reader.read(chunk)) {
        const message = codec.decode(payload)
        if (message) answer(message)
      }
    } catch (error) {
      console.error('A service sent something unreadable:', error)
      socket.destroy()
    }
  })
  const stopEvents = keeper.onEvent(event => send(codec.encodeEvent(event)))
  // It is followed by `close`.
  socket.on('error', () => {})
  socket.on('close', () => {
    stopEvents()
    // The keys are copied because `closeView` deletes from the map.
    for (const viewId of [...views.keys()]) closeView(viewId)
  })
}

function inputFull(): Failure {
  return new Failure('INPUT_FULL', 'The program does not read its input.')
}
