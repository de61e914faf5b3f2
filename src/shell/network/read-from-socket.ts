import { once } from 'node:events'
import type { Socket } from 'node:net'

/** Reads exactly this many bytes, and leaves everything after them to the next reader. */
export async function readBytes(socket: Socket, length: number): Promise<Buffer> {
  for (;;) {
    const data = socket.read(length) as Buffer | null
    if (data) return data
    await untilMore(socket)
  }
}

/** Reads the head of an HTTP answer. */
export async function readHead(socket: Socket): Promise<string> {
  let head = Buffer.alloc(0)
  for (;;) {
    const data = socket.read() as Buffer | null
    if (data) head = Buffer.concat([head, data])
    const end = head.indexOf('\r\n\r\n')
    if (end >= 0) {
      socket.unshift(head.subarray(end + 4))
      return head.toString('latin1', 0, end)
    }
    if (!data) await untilMore(socket)
  }
}

async function untilMore(socket: Socket): Promise<void> {
  const gone = new AbortController()
  const { signal } = gone
  const ended = once(socket, 'close', { signal }).then(() => {
    throw Object.assign(new Error('The proxy has hung up.'), { code: 'ECONNREFUSED' })
  })
  try {
    await Promise.race([once(socket, 'readable', { signal }), ended])
  } finally {
    gone.abort()
    ended.catch(() => {})
  }
}
