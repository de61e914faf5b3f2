import { type ChildProcess, spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { parseWebAddress } from '../../domain/web-address'
import { nodeProgram } from '../../infrastructure/node-program'
import { inDataFolder } from '../chromium/profile'
import type { SiteCaller } from '../page/site-messages'
import type { ConnectionFailure, DetourKind, MachineWay, ProxyNews, ProxyOrder } from './proxy-messages'
import source from './proxy-process?thread'

interface ProxyLogin {
  username: string
  password: string
}

/** How a machine takes over connections of a partition. */
export interface PartitionDetour {
  kind: DetourKind
  /** Rejects when nothing leads to that server. */
  wayTo(host: string, port: number): Promise<MachineWay>
}

/** Whether a site of the partition may call the programs of the computer that this has the pages of. */
type MayCall = (partition: string, caller: string) => Promise<boolean>
/** Who in the pages of a partition is asking for an address just now. */
type FindCallers = (partition: string, method: string, url: string) => Promise<SiteCaller[]>

const RESTART_PAUSE_MS = 100

const logins = new Map<string, ProxyLogin>()
const failures = new Map<string, ConnectionFailure>()
const routed = new Map<number, () => void>()
const detours = new Map<string, PartitionDetour>()
let mayCall: MayCall = async () => false
let findCallers: FindCallers = async () => []
let lastId = 0
let proxy: ChildProcess | undefined
let port = 0

/**
 * Starts the proxy that all sites use, and gives its port. To free the port of a server that hangs, people and agents end
 * whatever is connected with it, and its page may be open here. So this is a process of its own, which comes back.
 */
export function startProxy(): Promise<number> {
  const child = spawn(nodeProgram(), ['-', inDataFolder('names-elsewhere')], {
    // Control+C in the terminal that started the application is not meant for it.
    detached: true,
    stdio: ['pipe', 'inherit', 'inherit', 'ipc'],
    // Names that nobody answers for hold their threads, of which half may look for names.
    env: { ...process.env, NODE_OPTIONS: '', UV_THREADPOOL_SIZE: '64' },
  })
  proxy = child
  child.stdin!.on('error', () => {})
  child.stdin!.end(source)
  child.unref()
  child.channel?.unref()
  for (const [partition, { password }] of logins) tell({ type: 'login', partition, password })
  for (const [partition, { kind }] of detours) tell({ type: 'route', partition, detour: kind, id: 0 })
  tell({ type: 'listen', port })
  return new Promise((resolve, reject) => {
    child.on('error', reject)
    child.on('exit', () => {
      // No connection is left over any route.
      for (const settle of routed.values()) settle()
      routed.clear()
      // One that could not even start would keep the computer busy.
      if (port) setTimeout(startProxy, RESTART_PAUSE_MS)
      else reject(new Error('The proxy for sites has ended.'))
    })
    child.on('message', (news: ProxyNews) => {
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

/** Sends a partition's connections on a detour, or directly. Settles when none over the earlier route is left. */
export function routePartition(partition: string, detour: PartitionDetour | null): Promise<void> {
  if (detour) detours.set(partition, detour)
  else detours.delete(partition)
  return new Promise(resolve => {
    routed.set(++lastId, resolve)
    tell({ type: 'route', partition, detour: detour?.kind ?? null, id: lastId })
  })
}

export function decideCalls(decide: MayCall, find: FindCallers): void {
  mayCall = decide
  findCallers = find
}

/** Whether a machine takes over any of the partition's connections. */
export function hasDetour(partition: string): boolean {
  return detours.has(partition)
}

/** Why the partition could not connect with this server the last time. Chromium only sees that the proxy has failed. */
export function connectionFailure(partition: string, url: string): ConnectionFailure | undefined {
  const { protocol, hostname = '', port } = parseWebAddress(url) ?? {}
  const host = hostname.replace(/^\[|\]$/g, '')
  return failures.get(`${partition} ${host}:${port || (protocol === 'https:' ? 443 : 80)}`)
}

function hear(news: Exclude<ProxyNews, { type: 'listening' }>): void {
  if (news.type === 'done') {
    routed.get(news.id)?.()
    routed.delete(news.id)
    return
  }
  if (news.type === 'asks') {
    void lead(news)
    return
  }
  if (news.type === 'calls') {
    const { partition, caller, id } = news
    void mayCall(partition, caller).then(isAllowed => tell({ type: 'allowed', id, isAllowed }))
    return
  }
  if (news.type === 'seeks') {
    const { partition, method, url, id } = news
    void findCallers(partition, method, url).then(callers => tell({ type: 'found', id, callers }))
    return
  }
  rememberFailure(`${news.partition} ${news.server}`, news.cause)
  tell({ type: 'heard', id: news.id })
}

async function lead({ partition, host, port, id }: Extract<ProxyNews, { type: 'asks' }>): Promise<void> {
  const way = await detours
    .get(partition)
    ?.wayTo(host, port)
    .catch(() => null)
  tell({ type: 'led', id, way: way ?? null })
}

const MOST_FAILURES = 1000

/** A site can try any number of names. */
function rememberFailure(key: string, cause: ConnectionFailure): void {
  failures.delete(key)
  failures.set(key, cause)
  if (failures.size > MOST_FAILURES) failures.delete(failures.keys().next().value!)
}

function tell(order: ProxyOrder): void {
  // The next one hears everything when it starts.
  if (proxy?.connected) proxy.send(order, () => {})
}
