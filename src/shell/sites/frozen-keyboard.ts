import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { connect, type Socket } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'

const GRAB_KEYBOARD = 31
const UNGRAB_KEYBOARD = 32
const QUERY_EXTENSION = 98
/** Of the extension SYNC. */
const LIST_SYSTEM_COUNTERS = 1
const AWAIT = 7
const SYNCHRONOUS = 0
const ASYNCHRONOUS = 1
const RELATIVE = 1
const AT_LEAST = 2
const ANSWER_BYTES = 32
/** Beside answers and errors, the server tells of every change of the layout. */
const LAST_ANSWER_TYPE = 1
/** A page that hangs must not keep the user's keys back. */
const LONGEST_FREEZE_MS = 1500
const COOKIE = 'MIT-MAGIC-COOKIE-1'

/**
 * Lets the X server keep the user's keys until the answer is called. They arrive later as if they had just been
 * pressed, which is the only way to bring them to an input method. Undefined where that cannot be done.
 */
export async function freezeKeyboard(): Promise<(() => void) | undefined> {
  const display = /^(?:unix)?:(\d+)/.exec(process.env.DISPLAY ?? '')?.[1]
  if (process.platform !== 'linux' || display === undefined || process.env.WAYLAND_DISPLAY) return undefined
  const socket = connect(`/tmp/.X11-unix/X${display}`)
  // The server lets go of the keys when the connection ends.
  const thaw = () => void socket.destroy()
  socket.setTimeout(LONGEST_FREEZE_MS, () => socket.destroy(new Error('The X server does not answer.')))
  socket.on('error', () => {})
  try {
    const root = await begin(socket, cookieOf(display))
    // Another program may have the keys for itself, such as a screen lock.
    if (await grabKeyboard(socket, root)) return thaw
  } catch {
    // Without the server's help a word may suffer, but the agent can go on.
  }
  thaw()
  return undefined
}

/** Answers the window that holds all others. */
async function begin(socket: Socket, cookie: Buffer): Promise<number> {
  const name = Buffer.from(cookie.length > 0 ? COOKIE : '')
  socket.write(
    Buffer.concat([
      Buffer.from('l\0'),
      shorts(11, 0, name.length, cookie.length, 0),
      padded(name),
      padded(cookie),
    ]),
  )
  const head = await read(socket, 8)
  const setup = await read(socket, head.readUInt16LE(6) * 4)
  if (head.readUInt8(0) !== 1) throw new Error('The X server refuses the connection.')
  const vendorBytes = padded(Buffer.alloc(setup.readUInt16LE(16))).length
  return setup.readUInt32LE(32 + vendorBytes + 8 * setup.readUInt8(21))
}

/** Nobody could type anywhere if this program hung now. So the server is told beforehand to let go by itself. */
async function grabKeyboard(socket: Socket, root: number): Promise<boolean> {
  const name = Buffer.from('SYNC')
  socket.write(request(QUERY_EXTENSION, 0, shorts(name.length, 0), name))
  const sync = (await readAnswer(socket)).readUInt8(9)
  socket.write(request(sync, LIST_SYSTEM_COUNTERS))
  const counters = await read(socket, (await readAnswer(socket)).readUInt32LE(4) * 4)
  const clock = counters.readUInt32LE(counters.indexOf('SERVERTIME') - 14)
  const never = [0x7fffffff, 0]
  socket.write(
    Buffer.concat([
      request(GRAB_KEYBOARD, 0, longs(root, 0), Buffer.from([ASYNCHRONOUS, SYNCHRONOUS, 0, 0])),
      request(sync, AWAIT, longs(clock, RELATIVE, 0, LONGEST_FREEZE_MS, AT_LEAST, ...never)),
      request(UNGRAB_KEYBOARD, 0, longs(0)),
    ]),
  )
  return (await readAnswer(socket)).readUInt8(1) === 0
}

async function readAnswer(socket: Socket): Promise<Buffer> {
  for (;;) {
    const answer = await read(socket, ANSWER_BYTES)
    const type = answer.readUInt8(0)
    if (type === LAST_ANSWER_TYPE) return answer
    if (type < LAST_ANSWER_TYPE) throw new Error('The X server refuses a request.')
  }
}

async function read(socket: Socket, length: number): Promise<Buffer> {
  for (;;) {
    const bytes: Buffer | null = socket.read(length)
    if (bytes?.length === length) return bytes
    if (bytes || socket.readableEnded) throw new Error('The X server has ended.')
    await once(socket, 'readable')
  }
}

function request(code: number, detail: number, ...parts: Buffer[]): Buffer {
  const body = padded(Buffer.concat(parts))
  return Buffer.concat([Buffer.from([code, detail]), shorts(1 + body.length / 4), body])
}

function shorts(...values: number[]): Buffer {
  return Buffer.from(Uint16Array.from(values).buffer)
}

function longs(...values: number[]): Buffer {
  return Buffer.from(Uint32Array.from(values).buffer)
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
