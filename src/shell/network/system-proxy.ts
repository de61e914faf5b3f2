import { execFile } from 'node:child_process'
import { BlockList, isIP } from 'node:net'
import { promisify } from 'node:util'
import { isOwnLoopback } from '../../domain/browser/remote-address'
import { findProgram } from '../../infrastructure/find-program'

export interface SystemProxy {
  type: 'http' | 'socks'
  host: string
  port: number
  /** "user:password" */
  login?: string
}

interface ProxySettings {
  http?: SystemProxy
  https?: SystemProxy
  /** Names that are reached directly, with all names below them. */
  direct: string[]
}

const run = promisify(execFile)

/** As of this computer itself, no proxy is ever asked for them. */
const LINK_LOCAL = /^(169\.254\.|fe[89ab].:)/

/** The user may change the settings at any time, and nothing tells. */
const FRESH_MS = 10_000

let settings: Promise<ProxySettings> | undefined
let readAt = Number.NEGATIVE_INFINITY

export async function systemProxyFor(
  scheme: 'http' | 'https',
  host: string,
): Promise<SystemProxy | undefined> {
  if (isOwnLoopback(host) || LINK_LOCAL.test(host)) return undefined
  if (performance.now() - readAt > FRESH_MS) {
    readAt = performance.now()
    const next = readSettings()
    // Only the very first connection has to wait.
    if (settings) void next.then(() => (settings = next))
    else settings = next
  }
  const { direct, ...proxies } = await settings!
  return direct.some(name => isException(host, name)) ? undefined : proxies[scheme]
}

export function isException(host: string, name: string): boolean {
  const [, network, bits] = /^([\d.]+|.*:.*)\/(\d+)$/.exec(name) ?? []
  if (network) return isInNetwork(host, network, Number(bits))
  const suffix = name.toLowerCase().replace(/^\*?\.?/, '')
  return name === '*' || host.toLowerCase() === suffix || host.toLowerCase().endsWith(`.${suffix}`)
}

/** Macs leave out the zeros at the end, as in "169.254/16". */
function isInNetwork(host: string, name: string, bits: number): boolean {
  const family = isIP(host)
  const network = family === 4 ? [...name.split('.'), '0', '0', '0'].slice(0, 4).join('.') : name
  if (family === 0 || isIP(network) !== family || bits > (family === 4 ? 32 : 128)) return false
  const type = family === 4 ? 'ipv4' : 'ipv6'
  const list = new BlockList()
  list.addSubnet(network, bits, type)
  return list.check(host, type)
}

async function readSettings(): Promise<ProxySettings> {
  const fromEnvironment = environmentProxies(process.env)
  if (fromEnvironment.http || fromEnvironment.https) return fromEnvironment
  const [program, words, parse] =
    process.platform === 'darwin'
      ? (['/usr/sbin/scutil', ['--proxy'], macProxies] as const)
      : (['gsettings', ['list-recursively', 'org.gnome.system.proxy'], gnomeProxies] as const)
  try {
    const { stdout } = await run(await findProgram(program), words, { timeout: 2000 })
    return parse(stdout)
  } catch {
    // Not every desktop has such settings.
    return { direct: [] }
  }
}

export function environmentProxies(environment: NodeJS.ProcessEnv): ProxySettings {
  const value = (name: string) => environment[name.toLowerCase()] || environment[name]
  const all = value('ALL_PROXY')
  return {
    http: proxyOf(value('HTTP_PROXY') || all),
    https: proxyOf(value('HTTPS_PROXY') || all),
    direct: (value('NO_PROXY') ?? '')
      .split(',')
      .map(name => name.trim())
      .filter(Boolean),
  }
}

function proxyOf(address: string | undefined): SystemProxy | undefined {
  if (!address) return undefined
  const text = /^[a-z0-9]+:\/\//i.test(address) ? address : `http://${address}`
  if (!URL.canParse(text)) return undefined
  const url = new URL(text)
  const type = url.protocol.startsWith('socks') ? 'socks' : 'http'
  const login = url.username && `${decodeURIComponent(url.username)}:${decodeURIComponent(url.password)}`
  const port = Number(url.port) || (type === 'socks' ? 1080 : 80)
  return { type, host: url.hostname, port, ...(login && { login }) }
}

/** Lines such as "org.gnome.system.proxy.http host 'proxy.example'". */
export function gnomeProxies(listing: string): ProxySettings {
  const read = (schema: string, key: string) =>
    new RegExp(`^org\\.gnome\\.system\\.proxy${schema} ${key} (.*)$`, 'm').exec(listing)?.[1] ?? ''
  const text = (schema: string, key: string) => read(schema, key).replace(/^'|'$/g, '')
  if (text('', 'mode') !== 'manual') return { direct: [] }
  const proxy = (schema: string, type: SystemProxy['type']): SystemProxy | undefined => {
    const host = text(schema, 'host')
    const port = Number(read(schema, 'port'))
    return host && port ? { type, host, port } : undefined
  }
  const socks = proxy('.socks', 'socks')
  return {
    http: proxy('.http', 'http') ?? socks,
    https: proxy('.https', 'http') ?? socks,
    direct: [...read('', 'ignore-hosts').matchAll(/'([^']*)'/g)].map(([, name]) => name!),
  }
}

/** Lines such as "  HTTPSProxy : proxy.example". */
export function macProxies(listing: string): ProxySettings {
  const read = (key: string) => new RegExp(`^\\s*${key} : (.*)$`, 'm').exec(listing)?.[1] ?? ''
  const proxy = (name: string, type: SystemProxy['type']): SystemProxy | undefined =>
    read(`${name}Enable`) === '1'
      ? { type, host: read(`${name}Proxy`), port: Number(read(`${name}Port`)) }
      : undefined
  const socks = proxy('SOCKS', 'socks')
  const exceptions = /ExceptionsList : <array> \{([^}]*)\}/.exec(listing)?.[1] ?? ''
  return {
    http: proxy('HTTP', 'http') ?? socks,
    https: proxy('HTTPS', 'http') ?? socks,
    direct: [...exceptions.matchAll(/\d+ : (.*)/g)].map(([, name]) => name!.trim()),
  }
}
