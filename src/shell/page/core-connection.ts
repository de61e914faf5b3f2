/*
 * Holds the document's one connection to the core, and the tables that lead incoming requests and
 * pushes to their handlers. Handlers can be registered at any time, but asking and telling need
 * `connectToCore` to have run, since it creates the connection.
 */
import { Connection } from '../messages/connection'
import { createEvent, type Event, type Off } from '../subscription'

const answers = new Map<string, (...args: never[]) => unknown>()
const pushes = new Map<string, Event<unknown>>()

let connection: Connection

/** Connects the document with the core. What it sends before the connection stands goes out then. */
export function connectToCore(address: string): void {
  const socket = new WebSocket(address)
  socket.binaryType = 'arraybuffer'
  // A WebSocket throws when it is sent something while still connecting, so messages gather here
  // in order. Undefined means that the socket is open and data goes straight out.
  let waiting: (string | Uint8Array)[] | undefined = []
  connection = new Connection(
    data => {
      if (waiting) waiting.push(data)
      else socket.send(data as Uint8Array<ArrayBuffer>)
    },
    {
      // A request on a channel without a handler gives undefined, not an error.
      answer: (channel, args) => answers.get(channel)?.(...(args as never[])),
      hear: (channel, [value]) => pushes.get(channel)?.emit(value),
    },
  )
  socket.onopen = () => {
    const early = waiting ?? []
    waiting = undefined
    for (const data of early) socket.send(data as Uint8Array<ArrayBuffer>)
  }
  socket.onmessage = ({ data }) => {
    connection.receive(typeof data === 'string' ? data : new Uint8Array(data))
  }
  socket.onclose = () => connection.end('The connection to the application has ended.')
}

export function askCore(channel: string, ...args: unknown[]): Promise<unknown> {
  return connection.ask(channel, args)
}

export function tellCore(channel: string, ...args: unknown[]): void {
  connection.tell(channel, args)
}

export function onPush(channel: string, listener: (value: unknown) => void): Off {
  // The first listener creates the channel's event and later ones share it. What was pushed before
  // that is dropped, not kept for them.
  const push = pushes.get(channel) ?? createEvent<unknown>()
  pushes.set(channel, push)
  return push.on(value => {
    try {
      listener(value)
    } catch (error) {
      // The other listeners have nothing to do with it.
      reportError(error)
    }
  })
}

/** Answers a request of the shell's other half. */
export function answerCore(channel: string, work: (...args: never[]) => unknown): void {
  // A channel has one answer: registering again replaces the earlier one.
  answers.set(channel, work)
}
