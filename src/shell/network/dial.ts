import type { LookupAddress } from 'node:dns'
import { lookup } from 'node:dns/promises'
import { once } from 'node:events'
import { BlockList, connect, type Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'
import { isOwnLoopback, routableRemoteHost } from '../../domain/browser/remote-address'
import type { ConnectionFailure, DetourKind, MachineWay } from './proxy-messages'
import { readHead } from './read-from-socket'
import { connectThroughSocks, SocksRefusal } from './socks'
import { type SystemProxy, systemProxyFor } from './system-proxy'

/** Chromium gives up after this time, too. */
const CONNECT_LIMIT_MS = 30_000
/** As long as Chromium waits for one address of a name before it tries the next as well. */
const NEXT_ADDRESS_MS = 250

/** The machine whose pages a partition has. */
export interface Detour {
  kind: DetourKind
  wayTo(host: string, port: number): Promise<MachineWay>
}

/** In Chromium's order. */
const LOCALHOST: LookupAddress[] = [
  { address: '::1', family: 6 },
  { address: '127.0.0.1', family: 4 },
]

/** Connections that end on the computer whose pages ask: this one, or the partition's machine. */
const homeward = new WeakSet<Socket>()

export function leadsHome(socket: Socket): boolean {
  return homeward.has(socket)
}

/** Connects with a server, by way of the partition's machine or on the way that the system's settings name. */
export async function dial(detour: Detour | undefined, host: string, port: number): Promise<Socket> {
  if (detour?.kind === 'everything') return throughMachine(detour, host, port)
  const proxy = await systemProxyFor(port === 443 ? 'https' : 'http', host)
  if (!detour) return proxy ? throughProxy(proxy, host, port) : openDirectly(host, port)
  // A proxy on another computer never comes back to this one, and knows names that nobody here does.
  if (proxy && !(await isHere(proxy))) return throughProxy(proxy, host, port)
  if (isOwnLoopback(host)) return throughMachine(detour, host, port)
  const addresses = await addressesOf(host).catch(error => {
    if (proxy) return []
    throw error
  })
  const own = addresses.find(endsHere)
  if (own) return throughMachine(detour, own.address, port)
  return proxy ? throughProxy(proxy, host, port) : open(addresses, port)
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
    case 'ECONNRESET':
    case 'EPIPE':
      return 'ERR_EMPTY_RESPONSE'
    case 'HPE_INVALID_CONSTANT':
      return 'ERR_INVALID_HTTP_RESPONSE'
    default:
      return isOnline() ? 'ERR_ADDRESS_UNREACHABLE' : 'ERR_INTERNET_DISCONNECTED'
  }
}

async function addressesOf(host: string): Promise<LookupAddress[]> {
  const isLocalhost = isOwnLoopback(host) && routableRemoteHost(host) === 'localhost'
  return isLocalhost ? LOCALHOST : lookup(host, { all: true })
}

async function isHere({ host }: SystemProxy): Promise<boolean> {
  return (await addressesOf(host)).some(endsHere)
}

/** Also by an address that the network knows: a firewall keeps everybody else from what listens there. */
function endsHere({ address, family }: LookupAddress): boolean {
  const own = new BlockList()
  for (const known of Object.values(networkInterfaces()).flatMap(addresses => addresses ?? [])) {
    own.addAddress(known.address, known.family === 'IPv6' ? 'ipv6' : 'ipv4')
  }
  return isOwnLoopback(address) || own.check(address, family === 6 ? 'ipv6' : 'ipv4')
}

async function openDirectly(host: string, port: number): Promise<Socket> {
  const socket = await open(await addressesOf(host), port)
  const { remoteAddress: address = '', remoteFamily } = socket
  return endsHere({ address, family: remoteFamily === 'IPv6' ? 6 : 4 }) ? asHomeward(socket) : socket
}

function asHomeward(socket: Socket): Socket {
  homeward.add(socket)
  return socket
}

async function throughMachine(detour: Detour, host: string, port: number): Promise<Socket> {
  const way = await detour.wayTo(host, port)
  if (!way.isProxy) return asHomeward(await open(await addressesOf('127.0.0.1'), way.port))
  if (!isOwnLoopback(host)) return throughSocks('127.0.0.1', way.port, host, port)
  return asHomeward(await throughSocks('127.0.0.1', way.port, routableRemoteHost(host), port))
}

function throughProxy(proxy: SystemProxy, host: string, port: number): Promise<Socket> {
  if (proxy.type === 'socks') return throughSocks(proxy.host, proxy.port, host, port)
  return through(proxy.host, proxy.port, socket => askHttpProxy(socket, host, port, proxy.login))
}

function throughSocks(proxyHost: string, proxyPort: number, host: string, port: number): Promise<Socket> {
  return through(proxyHost, proxyPort, socket => connectThroughSocks(socket, host, port))
}

async function through(
  proxyHost: string,
  proxyPort: number,
  ask: (socket: Socket) => Promise<void>,
): Promise<Socket> {
  const socket = await open(await addressesOf(proxyHost), proxyPort)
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

/**
 * Connects with the first address that answers, and looks nothing up any more: a name may lead elsewhere at the next
 * look. Node.js itself would give up a slow address for the next, which may be out of reach.
 */
async function open(addresses: LookupAddress[], port: number): Promise<Socket> {
  const search = new AbortController()
  let turn: Promise<unknown> = Promise.resolve()
  const attempts = addresses.map(({ address }) => {
    const attempt = turn.then(() => openAddress(address, port, search.signal))
    turn = turn.then(() => Promise.race([attempt.catch(() => {}), sleep(NEXT_ADDRESS_MS)]))
    return attempt
  })
  try {
    return await Promise.any(attempts)
  } finally {
    search.abort()
  }
}

async function openAddress(host: string, port: number, search: AbortSignal): Promise<Socket> {
  search.throwIfAborted()
  const socket = connect({ host, port, noDelay: true })
  // Whoever uses the socket follows its end.
  socket.on('error', () => {})
  const tooLate = setTimeout(
    () => socket.destroy(Object.assign(new Error('No answer.'), { code: 'ETIMEDOUT' })),
    CONNECT_LIMIT_MS,
  )
  try {
    await once(socket, 'connect', { signal: search })
    return socket
  } catch (error) {
    socket.destroy()
    throw error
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
