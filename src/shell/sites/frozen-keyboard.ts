import { readFileSync } from 'node:fs'
import { connect, type Socket } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'

const GRAB_KEYBOARD = 31
const UNGRAB_KEYBOARD = 32
const SYNCHRONOUS = 0
const ASYNCHRONOUS = 1
const ANSWER_BYTES = 32
/** Beside answers and errors, the server tells of every change of the layout. */
const LAST_ANSWER_TYPE = 1
/** A page that hangs must not keep the user's keys back. */
const LONGEST_FREEZE_MS = 1500
const COOKIE = 'MIT-MAGIC-COOKIE-1'

let server: Promise<XServer | undefined> | undefined

/**
 * Lets the X server keep the user's keys until the returned function is called. They arrive later as if they had just
 * been pressed, which is the only way to bring them to an input method. Does nothing where there is no X server.
 */
export async function freezeKeyboard(): Promise<() => void> {
  server ??= XServer.connect().catch(() => undefined)
  const connected = await server
  if (!connected) return () => {}
  // Another program may have the keys for itself, such as a screen lock.
  const isFrozen = await connected.grabKeyboard().catch(() => false)
  if (!isFrozen) return () => {}
  const timer = setTimeout(thaw, LONGEST_FREEZE_MS)
  function thaw() {
    clearTimeout(timer)
    connected?.ungrabKeyboard()
  }
  return thaw
}

/** The few words of the X11 protocol that are needed here. The server lets go of the keys when the connection ends. */
class XServer {
  readonly #socket: Socket
  #root = 0
  #received = Buffer.alloc(0)
  #hear = () => {}

  static async connect(): Promise<XServer> {
    const number = /^(?:unix)?:(\d+)/.exec(process.env.DISPLAY ?? '')?.[1]
    if (process.platform !== 'linux' || number === undefined || process.env.WAYLAND_DISPLAY) {
      throw new Error('There is no X server on this computer.')
    }
    const xServer = new XServer(connect(`/tmp/.X11-unix/X${number}`))
    await xServer.#begin(cookieOf(number))
    return xServer
  }

  constructor(socket: Socket) {
    this.#socket = socket
    socket.unref()
    socket.on('data', data => {
      this.#received = Buffer.concat([this.#received, data])
      this.#hear()
    })
    const end = () => {
      server = undefined
      this.#hear()
    }
    socket.on('error', end).on('close', end)
  }

  async grabKeyboard(): Promise<boolean> {
    const request = Buffer.alloc(16)
    request.writeUInt8(GRAB_KEYBOARD, 0)
    request.writeUInt16LE(4, 2)
    request.writeUInt32LE(this.#root, 4)
    request.writeUInt8(ASYNCHRONOUS, 12)
    request.writeUInt8(SYNCHRONOUS, 13)
    this.#socket.write(request)
    for (;;) {
      const answer = await this.#read(ANSWER_BYTES)
      const type = answer.readUInt8(0)
      if (type <= LAST_ANSWER_TYPE) return type === LAST_ANSWER_TYPE && answer.readUInt8(1) === 0
    }
  }

  ungrabKeyboard(): void {
    const request = Buffer.alloc(8)
    request.writeUInt8(UNGRAB_KEYBOARD, 0)
    request.writeUInt16LE(2, 2)
    this.#socket.write(request)
  }

  async #begin(cookie: Buffer): Promise<void> {
    const name = cookie.length > 0 ? Buffer.from(COOKIE) : Buffer.alloc(0)
    const start = Buffer.alloc(12)
    start.write('l')
    start.writeUInt16LE(11, 2)
    start.writeUInt16LE(name.length, 6)
    start.writeUInt16LE(cookie.length, 8)
    this.#socket.write(Buffer.concat([start, padded(name), padded(cookie)]))
    const head = await this.#read(8)
    const setup = await this.#read(head.readUInt16LE(6) * 4)
    if (head.readUInt8(0) !== 1) throw new Error('The X server refuses the connection.')
    const vendorBytes = Math.ceil(setup.readUInt16LE(16) / 4) * 4
    this.#root = setup.readUInt32LE(32 + vendorBytes + 8 * setup.readUInt8(21))
  }

  async #read(length: number): Promise<Buffer> {
    while (this.#received.length < length) {
      if (this.#socket.destroyed) throw new Error('The X server has ended.')
      await new Promise<void>(resolve => {
        this.#hear = resolve
      })
    }
    const read = this.#received.subarray(0, length)
    this.#received = this.#received.subarray(length)
    return read
  }
}

function padded(bytes: Buffer): Buffer {
  return Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4)])
}

/** Empty when the server asks for none. */
function cookieOf(display: string): Buffer {
  let file: Buffer
  try {
    file = readFileSync(process.env.XAUTHORITY ?? join(homedir(), '.Xauthority'))
  } catch {
    return Buffer.alloc(0)
  }
  for (let at = 0; at < file.length; ) {
    at += 2
    const [, number, name, data] = Array.from({ length: 4 }, () => {
      const length = file.readUInt16BE(at)
      at += 2 + length
      return file.subarray(at - length, at)
    }) as [Buffer, Buffer, Buffer, Buffer]
    if (String(name) === COOKIE && ['', display].includes(String(number))) return data
  }
  return Buffer.alloc(0)
}
