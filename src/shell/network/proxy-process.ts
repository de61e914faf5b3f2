/**
 * The way of everything that sites load, beside the loop that carries keys. Chromium knows one proxy for all its
 * partitions; the login that a partition gives tells them apart.
 */
import { timingSafeEqual } from 'node:crypto'
import { Agent, createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { type Duplex, pipeline } from 'node:stream'
import { isOwnLoopback, isOwnProgram } from '../../domain/browser/remote-address'
import { parseWebAddress, type WebAddress } from '../../domain/web-address'
import type { SiteCaller } from '../page/site-messages'
import { type Detour, dial, failureOf, leadsHome } from './dial'
import { type Call, foreignCaller, mayLeadThere } from './foreign-caller'
import { HomeNames } from './home-names'
import { LOGIN_HOST } from './login-host'
import { NamesElsewhere } from './names-elsewhere'
import type { DetourKind, MachineWay, ProxyNews, ProxyOrder } from './proxy-messages'
import { readBytes, readHead } from './read-from-socket'

const CHALLENGE = ['Proxy-Authenticate', 'Basic realm="Quillfen"']
/** Sites may set many cookies. */
const LARGEST_HEAD_BYTES = 256 * 1024
const RETRY_MS = 1000
/** How all secure connections begin. */
const TLS_HANDSHAKE = 22

const namesElsewhere = new NamesElsewhere(process.argv[2]!)

/** One partition's connections with servers. */
class Way {
  password = ''
  #detour: Detour | undefined
  readonly #sockets = new Set<Duplex>()
  #names = this.#createNames()
  #agent = this.#createAgent()

  constructor(readonly partition: string) {}

  async connect(host: string, port: number, isPlain: boolean): Promise<Socket> {
    const detour = this.#detour
    const socket = await dial(detour, host, port)
    if (detour !== this.#detour) {
      socket.destroy()
      throw new Error('The route has changed.')
    }
    this.#sockets.add(socket)
    socket.on('close', () => this.#sockets.delete(socket))
    if (!isOwnLoopback(host) && !(await this.#names.mayLead(host, leadsHome(socket), isPlain))) {
      socket.destroy()
      throw Object.assign(new Error(`${host} is a site elsewhere.`), { code: 'ECONNREFUSED' })
    }
    // Nobody would hear of its end any more.
    if (socket.destroyed) throw Object.assign(new Error(`${host} has hung up.`), { code: 'ECONNRESET' })
    return socket
  }

  isHome(page: WebAddress): boolean {
    return isOwnLoopback(page.hostname) ? isOwnProgram(page.hostname) : this.#names.areHome(page)
  }

  get agent(): Agent {
    return this.#agent
  }

  /** Leaves no connection over the earlier route. */
  route(kind: DetourKind | null): void {
    this.#detour = kind ? { kind, wayTo: (host, port) => askCore(this.partition, host, port) } : undefined
    this.#names = this.#createNames()
    for (const socket of this.#sockets) socket.destroy()
    this.#agent = this.#createAgent()
  }

  #createNames(): HomeNames {
    return new HomeNames(`${this.partition} ${this.#detour?.kind}`, namesElsewhere)
  }

  /** Plain requests share their connections. */
  #createAgent(): Agent {
    const agent = new Agent({ keepAlive: true, maxSockets: 32 })
    agent.createConnection = ({ host, port }, created) => {
      this.connect(String(host), Number(port), true).then(
        socket => created?.(null, socket),
        error => created?.(error, undefined as never),
      )
      return undefined
    }
    return agent
  }
}

const ways = new Map<string, Way>()
const waiting = new Map<number, () => void>()
const questions = new Map<number, (isAllowed: boolean) => void>()
const callers = new Map<number, (found: SiteCaller[]) => void>()
const searches = new Map<number, (way: MachineWay | null) => void>()
let lastId = 0

// Else whoever ends all that Node.js runs would end it, too.
if (process.platform === 'linux') process.title = 'quilfen-proxy'

const server = createServer({ maxHeaderSize: LARGEST_HEAD_BYTES }, forward)
server.on('connect', tunnel)
// A browser keeps idle connections for as long as it likes.
server.keepAliveTimeout = 0
server.requestTimeout = 0
server.on('listening', () => tell({ type: 'listening', port: (server.address() as AddressInfo).port }))

// One odd server must not cut off all the others.
process.on('uncaughtException', error => console.error('The proxy:', error))

process.on('disconnect', () => process.exit())
process.on('message', (order: ProxyOrder) => {
  switch (order.type) {
    case 'login':
      wayOf(order.partition).password = order.password
      break
    case 'route':
      wayOf(order.partition).route(order.detour)
      tell({ type: 'done', id: order.id })
      break
    case 'led':
      searches.get(order.id)?.(order.way)
      searches.delete(order.id)
      break
    case 'allowed':
      questions.get(order.id)?.(order.isAllowed)
      questions.delete(order.id)
      break
    case 'found':
      callers.get(order.id)?.(order.callers)
      callers.delete(order.id)
      break
    case 'heard':
      waiting.get(order.id)?.()
      waiting.delete(order.id)
      break
    case 'listen':
      // The port of a proxy that has ended can be taken for a moment.
      server.on('error', () => setTimeout(() => server.listen(order.port, '127.0.0.1'), RETRY_MS))
      server.listen(order.port, '127.0.0.1')
  }
})

function wayOf(partition: string): Way {
  const way = ways.get(partition) ?? new Way(partition)
  ways.set(partition, way)
  return way
}

/** Only for a login that the core has made; a known name alone says nothing. */
function identify({ headers }: IncomingMessage): Way | undefined {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(headers['proxy-authorization'] ?? '') ?? []
  const [, partition = '', password = ''] =
    /^(.*):(.*)$/s.exec(Buffer.from(encoded, 'base64').toString()) ?? []
  const way = ways.get(partition)
  if (!way?.password) return undefined
  const [given, known] = [Buffer.from(password), Buffer.from(way.password)]
  return given.length === known.length && timingSafeEqual(given, known) ? way : undefined
}

async function tunnel(asked: IncomingMessage, client: Duplex, head: Buffer): Promise<void> {
  client.on('error', () => {})
  const way = identify(asked)
  if (!way) {
    client.end(`HTTP/1.1 407 Login\r\n${CHALLENGE.join(': ')}\r\nContent-Length: 0\r\n\r\n`)
    return
  }
  const [, host = '', port = ''] = /^\[?(.*?)\]?:(\d+)$/.exec(asked.url ?? '') ?? []
  try {
    if (host === LOGIN_HOST) throw new Error('The login is all that was asked for.')
    const far = await way.connect(host, Number(port), false)
    far.on('close', () => client.destroy())
    client.on('close', () => far.destroy())
    if (client.destroyed) far.destroy()
    client.write('HTTP/1.1 200 OK\r\n\r\n')
    if (head.length > 0) client.unshift(head)
    const isAllowed =
      !leadsHome(far) || (await mayConnect(way, client as Socket, asked.url!).catch(() => false))
    if (isAllowed) far.pipe(client).pipe(far)
    else client.destroy()
  } catch (error) {
    if (host !== LOGIN_HOST) await report(way, host, port, error)
    client.end('HTTP/1.1 502 Unreachable\r\nContent-Length: 0\r\n\r\n')
  }
}

function forward(asked: IncomingMessage, answer: ServerResponse): void {
  const way = identify(asked)
  const url = parseWebAddress(asked.url ?? '')
  if (!way) return void answer.writeHead(407, CHALLENGE).end()
  if (url?.protocol !== 'http:') return void answer.writeHead(400).end()
  if (url.hostname === LOGIN_HOST) return void answer.writeHead(200, { 'content-type': 'text/html' }).end()
  const host = url.hostname.replace(/^\[|\]$/g, '')
  const port = url.port || '80'
  let isLed = false
  const forwarded = request(
    {
      agent: way.agent,
      host,
      port,
      method: asked.method,
      // As the browser has written it, even a question mark without a query.
      path: url.href.slice(url.origin.length),
      headers: withoutHops(asked.rawHeaders),
      setHost: false,
      maxHeaderSize: LARGEST_HEAD_BYTES,
      // The browser is as patient with old servers.
      insecureHTTPParser: true,
    },
    reply => {
      const headers = withoutHops(reply.rawHeaders).map(withoutOddities)
      // Whoever leads there must not show it in a frame.
      if (isLed) headers.push('Content-Security-Policy', "frame-ancestors 'self'")
      answer.writeHead(reply.statusCode!, withoutOddities(reply.statusMessage!), headers)
      // A stream of events may stay silent for long. Node.js's own way to send the headers alone would change their bytes.
      answer.write(Buffer.alloc(0))
      pipeline(reply, answer, () => {})
    },
  )
  forwarded.on('error', async error => {
    // The server has closed an idle connection at this very moment, and has seen nothing of the request.
    if (
      forwarded.reusedSocket &&
      !answer.headersSent &&
      !answer.destroyed &&
      /^(GET|HEAD)$/.test(asked.method!)
    ) {
      forward(asked, answer)
      return
    }
    if (!answer.headersSent) await report(way, host, port, error)
    // An answer of our own would look like the site's.
    answer.destroy()
  })
  answer.on('close', () => forwarded.destroy())
  // Nothing is sent before.
  forwarded.on('socket', async socket => {
    const isHome = leadsHome(socket)
    isLed = isHome && (await isLedThere(way, asked, url.href))
    if (isHome && !isLed && !(await mayCall(way, asked, url.href))) return void answer.destroy()
    // A server may answer before it has read everything. The browser's next request comes behind the rest.
    asked.pipe(forwarded).on('close', () => asked.resume())
  })
}

/** What is encrypted cannot be told apart. All else that is tunnelled are WebSockets. */
async function mayConnect(way: Way, client: Socket, server: string): Promise<boolean> {
  const first = await readBytes(client, 1)
  client.unshift(first)
  if (first[0] === TLS_HANDSHAKE) return true
  const head = await readHead(client)
  client.unshift(Buffer.from(`${head}\r\n\r\n`, 'latin1'))
  const [, origin] = /^origin: *(.*)$/im.exec(head) ?? []
  const [, path] = /^\S+ (\S+)/.exec(head) ?? []
  return mayCall(way, { method: 'GET', headers: { origin } }, new URL(`ws://${server}${path}`).href)
}

/** Chromium knows who asks for a whole page, but nobody for the first frames that a site writes into its popup. */
async function isLedThere(way: Way, asked: Call, url: string): Promise<boolean> {
  const openers = mayLeadThere(asked) ? await findCallers(way, asked, url) : []
  return openers.length > 0 && openers.every(({ isPage }) => isPage)
}

/** Whoever is not at home there needs the user's word. */
async function mayCall(way: Way, asked: Call, url: string): Promise<boolean> {
  const caller = foreignCaller(asked, page => way.isHome(page))
  if (caller === undefined) return true
  if (caller !== '') return askUser(way, caller)
  // The pages of those programs may hide where they are, too.
  const found = await findCallers(way, asked, url)
  // Whoever is only led there meanwhile needs nobody's word.
  const others = mayLeadThere(asked) ? found.filter(({ isPage }) => !isPage) : found
  const pages = new Set(others.flatMap(({ origins }) => origins))
  for (const page of pages) {
    const address = parseWebAddress(page)
    if (!(address && way.isHome(address)) && !(await askUser(way, page))) return false
  }
  return found.length > 0
}

function askUser({ partition }: Way, caller: string): Promise<boolean> {
  const id = ++lastId
  tell({ type: 'calls', partition, caller, id })
  return new Promise(resolve => questions.set(id, resolve))
}

function findCallers({ partition }: Way, asked: Call, url: string): Promise<SiteCaller[]> {
  const id = ++lastId
  // Chromium asks by itself whether a site may send some requests, before it does.
  const method = asked.headers['access-control-request-method'] ?? asked.method!
  tell({ type: 'seeks', partition, method, url, id })
  return new Promise(resolve => callers.set(id, resolve))
}

/** What concerns the connection with the proxy alone, the login above all. */
const HOPS = /^(proxy-.*|connection|keep-alive|te|trailer|upgrade)$/i

function withoutHops(headers: string[]): string[] {
  return headers.filter((_text, index) => !HOPS.test(headers[index - (index % 2)]!))
}

/** Some servers send control characters in their headers, which browsers take and Node.js would not pass on. */
function withoutOddities(text: string): string {
  return text.replace(/[^\t\x20-\x7e\x80-\xff]/g, '')
}

/** Finds the way to a server that the partition's machine takes over. */
async function askCore(partition: string, host: string, port: number): Promise<MachineWay> {
  const id = ++lastId
  tell({ type: 'asks', partition, host, port, id })
  const way = await new Promise<MachineWay | null>(resolve => searches.set(id, resolve))
  if (!way) throw Object.assign(new Error('Nothing leads there.'), { code: 'ECONNREFUSED' })
  return way
}

/** Settles when the core knows why the browser is about to fail. */
function report({ partition }: Way, host: string, port: string, error: unknown): Promise<void> {
  return new Promise(resolve => {
    const id = ++lastId
    waiting.set(id, resolve)
    tell({ type: 'failed', partition, server: `${host}:${port}`, cause: failureOf(error), id })
  })
}

function tell(news: ProxyNews): void {
  process.send!(news)
}
