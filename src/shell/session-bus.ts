import type { EventEmitter } from 'node:events'
import { DBusError, Message, MessageType, sessionBus } from '@jellybrick/dbus-next'
import { createEvent, type Off } from './subscription'

const CALL_LIMIT_MS = 25_000

/** One interface of one object of a program on the bus. */
export interface BusObject {
  destination: string
  path: string
  interface: string
}

export const BUS: BusObject = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
}

interface Connection {
  bus: ReturnType<typeof sessionBus>
  /** The calls that wait for their reply. The library would let them wait for ever. */
  waiting: Set<(error: unknown) => void>
  /** How many hear by each rule. A bus allows few rules, and one notice after another may stand for days. */
  rules: Map<string, number>
}

const signals = createEvent<Message>()
let connection: Connection | undefined

/**
 * Calls a method on the session bus of a Linux desktop and gives the values of its reply. The first call connects,
 * and so does the first one after the bus has failed.
 */
export function callBus<Reply extends unknown[] = []>(
  object: BusObject,
  member: string,
  signature = '',
  ...body: unknown[]
): Promise<Reply> {
  return new Promise((resolve, reject) => {
    const message = new Message({ ...object, member, signature, body })
    connection ??= connect()
    const used = connection
    const timer = setTimeout(() => reject(new Error(`${object.destination} did not answer.`)), CALL_LIMIT_MS)
    timer.unref()
    used.waiting.add(reject)
    used.bus
      .call(message)
      .then(
        reply => resolve((reply?.body ?? []) as Reply),
        error => (error instanceof DBusError ? reject(error) : giveUp(used, error)),
      )
      .finally(() => {
        clearTimeout(timer)
        used.waiting.delete(reject)
      })
  })
}

/** Hears a signal of an object from the moment on that this settles, as long as the connection lasts. */
export async function hearBus<Values extends unknown[]>(
  object: BusObject,
  member: string,
  listener: (...values: Values) => void,
): Promise<Off> {
  const rule = `type='signal',sender='${object.destination}',path='${object.path}',interface='${object.interface}',member='${member}'`
  connection ??= connect()
  const { rules } = connection
  const count = (change: 1 | -1) => {
    const hearers = (rules.get(rule) ?? 0) + change
    rules.set(rule, hearers)
    return hearers
  }
  if (count(1) === 1) {
    await callBus(BUS, 'AddMatch', 's', rule).catch(error => {
      count(-1)
      throw error
    })
  }
  const off = signals.on(signal => {
    const isWanted =
      signal.path === object.path && signal.interface === object.interface && signal.member === member
    if (isWanted) listener(...(signal.body as Values))
  })
  return () => {
    off()
    // A connection that has ended took its rules with it.
    if (count(-1) === 0 && connection?.rules === rules) callBus(BUS, 'RemoveMatch', 's', rule).catch(() => {})
  }
}

function connect(): Connection {
  const opened: Connection = { bus: sessionBus(), waiting: new Set(), rules: new Map() }
  // The library's types lack this event.
  const events = opened.bus as EventEmitter
  events.on('error', error => giveUp(opened, error))
  opened.bus.on('message', (message: Message) => {
    // What has asked for the reply before it hears that only after this turn.
    if (message.type === MessageType.SIGNAL) setImmediate(signals.emit, message)
  })
  return opened
}

function giveUp(failed: Connection, error: unknown): void {
  if (connection === failed) connection = undefined
  failed.bus.disconnect()
  for (const reject of failed.waiting) reject(error)
}
