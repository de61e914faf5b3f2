/*
 * Puts a proxy between a host's service and those who connect to it, and changes the service's
 * messages on their way. Requests pass untouched, while answers and events are decoded, altered
 * along their protobuf types and encoded again, so they stay well formed on the wire but carry odd
 * content. The changes come from `Dice`, seeded with the seed and the kind of message, so a run
 * can be repeated. To get in between, the host's installed program is replaced by a script that
 * leads the bridge to the proxy's socket.
 */
import { existsSync, readlinkSync, rmSync, writeFileSync } from 'node:fs'
import { createConnection, createServer, type Socket } from 'node:net'
import { dirname, join, resolve } from 'node:path'
import protobuf from 'protobufjs'
import { encodeFrame, FrameReader, MAX_PAYLOAD_LENGTH } from '../../src/infrastructure/wire/frame'
import { loadWireType, resolveProtocolSchemaPath } from '../../src/infrastructure/wire/wire-message'
import { servicePaths } from '../../src/service/service-paths'
import type { SSHHost } from './ssh-host'

type Fields = Record<string, unknown>

/**
 * Message types may contain themselves, so invention has to stop somewhere; below this level
 * messages are empty.
 */
const DEEPEST_LEVEL = 6

/**
 * Stands between a host's service and its clients, and puts odd values into all that the service says. What it makes
 * of a kind of message depends on the seed alone.
 */
export class LyingService {
  /** Nothing is changed while there is none. */
  seed: number | undefined
  readonly #type = loadWireType(resolveProtocolSchemaPath())
  /**
   * Those who are connected now, to whom `tell` sends its events.
   */
  readonly #clients = new Set<Socket>()
  readonly #server

  constructor(host: SSHHost) {
    const { socket } = servicePaths(host.home)
    const path = join(host.folder, 'lies')
    // Every client gets its own connection to the real service, so their requests and answers
    // cannot mix.
    this.#server = createServer(client => this.#accept(client, createConnection(socket))).listen(path)
    replaceBridge(join(host.home, '.local/bin/quilfen-service'), path)
  }

  /** Tells all clients of events that nothing has caused. */
  tell(): void {
    if (this.seed === undefined) return
    const event = this.#type.root.lookupType('quilfen.v1.Event')
    // Sends one event of each kind in the `body` group. Each has dice of its own, so a new kind in
    // the schema does not change what the others look like.
    for (const { name, resolvedType } of event.oneofs.body!.fieldsArray) {
      const dice = new Dice(`${this.seed} unasked ${name}`)
      const body = madeUp(resolvedType as protobuf.Type, dice, 0)
      this.#send({ event: { sequence: '1', [name]: body } }, this.#clients)
    }
  }

  stop(): void {
    for (const client of this.#clients) client.destroy()
    this.#server.close()
  }

  #accept(client: Socket, service: Socket): void {
    this.#clients.add(client)
    const frames = new FrameReader()
    client.pipe(service)
    service.on('data', chunk => {
      // A chunk from the socket may end in the middle of a frame or hold several, so the reader
      // keeps the rest for the next chunk.
      for (const payload of frames.read(chunk)) {
        // 64-bit numbers become strings because a JavaScript number would round large ones.
        // Defaults are filled in so that fields the service left unset can be altered as well.
        const message = this.#type.toObject(this.#type.decode(payload), { longs: String, defaults: true })
        // The greeting goes through even with a seed, as the connection should come about before
        // the lies begin. Unchanged messages are sent as the bytes that came, without encoding
        // them again.
        if (message.serviceHello || this.seed === undefined) client.write(encodeFrame(payload))
        else this.#send(this.#twisted(message), [client])
      }
    })
    // Either end closing takes the other with it. The empty handler is needed because an `error`
    // event without a listener would end the process; `close` follows it and does the work.
    for (const [end, other] of [
      [client, service],
      [service, client],
    ] as const) {
      end.on('error', () => {})
      end.on('close', () => {
        this.#clients.delete(client)
        other.destroy()
      })
    }
  }

  /** The message with other values in its body, more or fewer of them. */
  #twisted(message: Fields): Fields {
    // A message has one entry, such as `event`, whose body holds the actual content beside general
    // fields like `sequence`. The first key that is not one of these general fields names the
    // kind, and together with the seed it decides the dice.
    const [name, body] = Object.entries(message)[0] as [string, Fields]
    const member = Object.keys(body).find(key => !['requestId', 'error', 'sequence'].includes(key)) ?? ''
    const dice = new Dice(`${this.seed} ${member}`)
    const field = this.#type.fields[name]?.resolvedType
    const type = field instanceof protobuf.Type && field.fields[member]?.resolve().resolvedType
    // Errors stay as they are. The dice start anew for every message, so a kind that is spared
    // here, about four in ten, is spared each time under that seed.
    if (body.error || dice.isLucky(0.4)) return message
    // The chance for a single value to be replaced: from a rare slip, one in a hundred, to nearly
    // a third.
    const share = dice.pick([0.01, 0.05, 0.3])
    if (type instanceof protobuf.Type) {
      // One altered kind in ten is invented from its type alone and has nothing to do with the
      // real content.
      const isMadeUp = dice.isLucky(0.1)
      const given = body[member] as Fields
      const value = isMadeUp ? madeUp(type, dice, 0) : twistedFields(type, given, dice, share)
      return { [name]: { ...body, [member]: value } }
    }
    const text = body[member]
    return typeof text === 'string'
      ? { [name]: { ...body, [member]: twistedJson(text, dice, share) } }
      : message
  }

  #send(message: Fields, clients: Iterable<Socket>): void {
    const payload = this.#type.encode(this.#type.fromObject(message)).finish()
    // A message that has grown too long for a frame is dropped, so the client gets no answer at
    // all.
    if (payload.length > MAX_PAYLOAD_LENGTH) return
    const frame = encodeFrame(payload)
    for (const client of clients) client.write(frame)
  }
}

/** The host's ssh sessions reach the socket instead of the service. */
function replaceBridge(program: string, socket: string): void {
  // The program is a link, possibly a relative one, so its target is worked out from the folder of
  // the link. This has to happen before the link is removed.
  const installed = resolve(dirname(program), readlinkSync(program))
  if (!existsSync(installed)) throw new Error('The host has no service.')
  rmSync(program)
  // The script below puts this text between single quotes, so it may contain only double ones.
  const bridge = `const s = require("net").connect(${JSON.stringify(socket)}); process.stdin.pipe(s).pipe(process.stdout); s.on("close", () => process.exit())`
  // With "bridge" as first word the script connects the session to the proxy; with any other it
  // runs the real program with the same words.
  writeFileSync(
    program,
    `#!/bin/sh\n[ "$1" = bridge ] || exec "${installed}" "$@"\nexec "${process.execPath}" -e '${bridge}'\n`,
    { mode: 0o755 },
  )
}

function twistedFields(type: protobuf.Type, value: Fields, dice: Dice, share: number): Fields {
  const twisted = { ...value }
  for (const field of type.fieldsArray) {
    const { name } = field.resolve()
    const present = value[name]
    // Fields without a value are left alone, so no second member of a oneof group is added to a
    // message.
    if (present === null || present === undefined) continue
    if (dice.isLucky(share)) {
      // A message that is to be replaced is left out in half of the cases, since missing parts are
      // a lie of their own.
      if (field.resolvedType instanceof protobuf.Type && dice.isLucky(0.5)) delete twisted[name]
      else twisted[name] = madeUpField(field, dice, 1)
    } else if (field.resolvedType instanceof protobuf.Type) {
      const inner = field.resolvedType
      twisted[name] = Array.isArray(present)
        ? present.map(each => twistedFields(inner, each, dice, share))
        : twistedFields(inner, present as Fields, dice, share)
    } else if (name.endsWith('Json')) {
      // Fields with this ending carry JSON as text, so they are altered inside and not just as
      // strings.
      twisted[name] = Array.isArray(present)
        ? present.map(text => twistedJson(text, dice, share))
        : twistedJson(present as string, dice, share)
    }
  }
  return twisted
}

function madeUp(type: protobuf.Type, dice: Dice, depth: number): Fields {
  if (depth > DEEPEST_LEVEL) return {}
  const alone = type.fieldsArray.filter(({ partOf }) => !partOf)
  // Only one member of a oneof group can be set, so one is picked from each. Of everything chosen,
  // about 15 in 100 fields are then left out.
  const chosen = type.oneofsArray.map(({ fieldsArray }) => dice.pick(fieldsArray))
  const fields = [...alone, ...chosen].filter(() => !dice.isLucky(0.15))
  return Object.fromEntries(fields.map(field => [field.name, madeUpField(field.resolve(), dice, depth + 1)]))
}

function madeUpField(field: protobuf.Field, dice: Dice, depth: number): unknown {
  const one = () => {
    if (field.resolvedType instanceof protobuf.Type) return madeUp(field.resolvedType, dice, depth)
    // A resolved type that is no message is an enum, and a number such as 99 may well be one it
    // does not know.
    if (field.resolvedType) return dice.pick([0, 1, 2, 3, 8, 99])
    if (field.name.endsWith('Json')) return twistedJson('{}', dice, 0.5)
    if (field.type === 'string') return dice.pick(TEXTS)
    if (field.type === 'bool') return dice.isLucky(0.5)
    if (field.type === 'bytes') return Buffer.from(dice.pick(TEXTS))
    if (field.type === 'double') return dice.pick([0, -1, 0.5, Number.NaN, Number.POSITIVE_INFINITY, 1e300])
    // The values are strings to keep their digits: 9007199254740993 is 2^53 + 1, which a
    // JavaScript number cannot hold, and the last is the largest signed 64-bit number.
    if (/64/.test(field.type))
      return dice.pick(['0', '1', '7', '4294967296', '9007199254740993', '9223372036854775807'])
    return dice.pick([0, 1, 2, 80, 65536, 2147483647, ...(field.type === 'uint32' ? [4294967295] : [-1])])
  }
  if (field.map) return { [dice.pick(TEXTS)]: one() }
  // `one` runs anew for every element, so the items of a list differ. A map gets a single entry
  // under an odd key.
  return field.repeated ? Array.from({ length: dice.pick([0, 1, 2, 30]) }, one) : one()
}

function twistedJson(text: string, dice: Dice, share: number): string {
  // The whole text is replaced, also by broken JSON such as "{" and by valid JSON of the wrong
  // shape. Otherwise the values within are altered one by one.
  if (dice.isLucky(share))
    return dice.pick(['', '{', '[]', '{}', 'null', '7', '"text"', '[null]', '{"length":3}'])
  try {
    return JSON.stringify(twistedValue(JSON.parse(text), dice, share))
  } catch {
    // A text that is not JSON, such as an empty one, goes on unchanged.
    return text
  }
}

function twistedValue(value: unknown, dice: Dice, share: number): unknown {
  // The dice are rolled at every level before going deeper, so a large branch can vanish as a
  // whole. Names of properties are kept, and only their values change.
  if (dice.isLucky(share))
    return dice.pick<unknown>([null, 0, -1, 1e300, true, '', 'odd', [], {}, [null], [{}], { kind: 'odd' }])
  if (Array.isArray(value)) return value.map(each => twistedValue(each, dice, share))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, each]) => [name, twistedValue(each, dice, share)]),
  )
}

/**
 * Strings that tend to upset a reader: empty, very long, with control characters, or almost a
 * path, an address, a date or JSON. `pick` scales by the length of a list, so adding a text here
 * changes what a given seed leads to.
 */
const TEXTS = [
  '',
  'odd',
  '/',
  '/etc/passwd',
  '../..',
  '\u0000',
  '\u202e',
  'x'.repeat(20_000),
  '🏳️‍🌈'.repeat(50),
  'https://[',
  'http://127.0.0.1:1/',
  '2026-99-99T99:99',
  '__proto__',
  '<b>',
  '{"a":',
  'claude',
  'codex',
]

/** Numbers that the text alone decides. */
class Dice {
  #state = 2166136261

  constructor(seed: string) {
    // Every letter changes the state in turn, so "8 unasked" and "87 unasked" lead to different
    // numbers. `Math.imul` keeps the product within 32 bits.
    for (const letter of seed) this.#state = Math.imul(this.#state ^ letter.codePointAt(0)!, 16777619)
  }

  isLucky(chance: number): boolean {
    return this.#next() < chance
  }

  pick<Value>(values: readonly Value[]): Value {
    // The roll is below 1, so the index stays within the list: with four values 0.99 gives 3, the
    // last. The list must not be empty.
    return values[Math.floor(this.#next() * values.length)]!
  }

  #next(): number {
    // The state moves on with each roll, so one more or one fewer call shifts every later result
    // from the same dice.
    this.#state = (this.#state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // `>>> 0` makes the number unsigned, and dividing by 2^32 brings it to at least 0 and below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}
