import { randomBytes } from 'node:crypto'
import { Worker } from 'node:worker_threads'
import type { ConnectionFailure, ProxyNews, ProxyOrder } from './proxy-messages'
import source from './proxy-thread?thread'

interface ProxyLogin {
  username: string
  password: string
}

const logins = new Map<string, ProxyLogin>()
const failures = new Map<string, ConnectionFailure>()
const routed = new Map<number, () => void>()
let lastId = 0
let worker: Worker | undefined
let port = 0

/** Starts the proxy that all pages use, except for addresses of this computer, and gives its port. */
export function startProxy(): Promise<number> {
  const thread = new Worker(source, { eval: true, execArgv: [] })
  worker = thread
  thread.unref()
  return new Promise((resolve, reject) => {
    thread.on('error', reject)
    thread.on('message', (news: ProxyNews) => {
      if (news.type === 'listening') {
        port = news.port
        resolve(port)
      } else hear(news)
    })
  })
}

export function proxyAddress(): { host: string; port: number } {
  return { host: '127.0.0.1', port }
}

/** What a partition logs in with. The password lives as long as the process. Chromium gets it from the window's page. */
export function proxyLogin(partition: string): ProxyLogin {
  const known = logins.get(partition)
  if (known) return known
  const login = { username: partition, password: randomBytes(24).toString('hex') }
  logins.set(partition, login)
  tell({ type: 'login', partition, password: login.password })
  return login
}

/**
 * Leads a partition's connections through a SOCKS proxy of this computer, or directly. Settles when no connection
 * over the earlier route is left.
 */
export function routePartition(partition: string, socksPort: number | null): Promise<void> {
  return new Promise(resolve => {
    routed.set(++lastId, resolve)
    tell({ type: 'route', partition, socksPort, id: lastId })
  })
}

/** Why the partition could not connect with the host the last time. Chromium only sees that the proxy has failed. */
export function connectionFailure(partition: string, host: string): ConnectionFailure | undefined {
  return failures.get(`${partition} ${host}`)
}

function hear(news: Exclude<ProxyNews, { type: 'listening' }>): void {
  if (news.type === 'done') {
    routed.get(news.id)?.()
    routed.delete(news.id)
    return
  }
  rememberFailure(`${news.partition} ${news.host}`, news.cause)
  tell({ type: 'heard', id: news.id })
}

const MOST_FAILURES = 1000

/** A site can try any number of names. */
function rememberFailure(key: string, cause: ConnectionFailure): void {
  failures.delete(key)
  failures.set(key, cause)
  if (failures.size > MOST_FAILURES) failures.delete(failures.keys().next().value!)
}

function tell(order: ProxyOrder): void {
  worker?.postMessage(order)
}
