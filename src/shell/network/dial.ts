import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import type { ConnectionFailure } from './proxy-messages'
import { readHead } from './read-from-socket'
import { connectThroughSocks, SocksRefusal } from './socks'
import { systemProxyFor } from './system-proxy'

/** Chromium gives up after this time, too. */
const CONNECT_LIMIT_MS = 30_000

/** Connects with a server, through the partition's tunnel or on the way that the system's settings name. */
export async function dial(socksPort: number | null, host: string, port: number): Promise<Socket> {
  if (socksPort !== null) return throughSocks('127.0.0.1', socksPort, host, port)
  const proxy = await systemProxyFor(port === 443 ? 'https' : 'http', host)
  if (!proxy) return open(host, port)
  if (proxy.type === 'socks') return throughSocks(proxy.host, proxy.port, host, port)
  return through(proxy.host, proxy.port, socket => askHttpProxy(socket, host, port, proxy.login))
}

/** What Chromium would have called the failure of `dial`. */
export function failureOf(error: unknown): ConnectionFailure {
  if (error instanceof SocksRefusal) return error.failure
  // Several addresses of one name have failed, usually for the same reason.
  const [first] = error instanceof AggregateError ? error.errors : [error]
  switch ((first as NodeJS.ErrnoException).code) {
    case 'ENOTFOUND':
    case 'EAI_AGAIN':
      return isOnline() ? 'ERR_NAME_NOT_RESOLVED' : 'ERR_INTERNET_DISCONNECTED'
    case 'ECONNREFUSED':
      return 'ERR_CONNECTION_REFUSED'
    case 'ETIMEDOUT':
      return 'ERR_CONNECTION_TIMED_OUT'
    default:
      return isOnline() ? 'ERR_ADDRESS_UNREACHABLE' : 'ERR_INTERNET_DISCONNECTED'
  }
}

function throughSocks(proxyHost: string, proxyPort: number, host: string, port: number): Promise<Socket> {
  return through(proxyHost, proxyPort, socket => connectThroughSocks(socket, host, port))
}

async function through(
  proxyHost: string,
  proxyPort: number,
  ask: (socket: Socket) => Promise<void>,
): Promise<Socket> {
  const socket = await open(proxyHost, proxyPort)
  const tooLate = setTimeout(() => socket.destroy(), CONNECT_LIMIT_MS)
  try {
    await ask(socket)
    return socket
  } catch (error) {
    socket.destroy()
    throw error
  } finally {
    clearTimeout(tooLate)
  }
}

async function open(host: string, port: number): Promise<Socket> {
  const socket = connect({ host, port, noDelay: true })
  // Whoever uses the socket follows its end.
  socket.on('error', () => {})
  const tooLate = setTimeout(
    () => socket.destroy(Object.assign(new Error('No answer.'), { code: 'ETIMEDOUT' })),
    CONNECT_LIMIT_MS,
  )
  try {
    await once(socket, 'connect')
    return socket
  } finally {
    clearTimeout(tooLate)
  }
}

async function askHttpProxy(
  socket: Socket,
  host: string,
  port: number,
  login: string | undefined,
): Promise<void> {
  const target = `${host.includes(':') ? `[${host}]` : host}:${port}`
  const authorization = login ? `Proxy-Authorization: Basic ${Buffer.from(login).toString('base64')}\r\n` : ''
  socket.write(`CONNECT ${target} HTTP/1.1\r\nHost: ${target}\r\n${authorization}\r\n`)
  if (!/^HTTP\/1\.\d 2/.test(await readHead(socket))) throw new SocksRefusal('ERR_ADDRESS_UNREACHABLE')
}

function isOnline(): boolean {
  return Object.values(networkInterfaces()).some(addresses => addresses?.some(({ internal }) => !internal))
}
