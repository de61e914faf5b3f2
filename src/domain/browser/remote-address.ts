import { htmlPreviewToken } from '../previews/html-preview'

/** A program that listens on every address is reached at the loopback address of the same family. */
const LOOPBACK_OF_ANY: Record<string, string> = { '0.0.0.0': '127.0.0.1', '::': '::1' }

/**
 * Whether a host means the very computer that connects with it, however that is written. Names that only a look-up
 * leads there are not among them.
 */
export function isOwnLoopback(host: string): boolean {
  return /^(.+\.)?localhost\.?$|^(127|0)(\.\d+){3}$|^::1?$|^::ffff:(127\.|0\.|7f..:|0:)/.test(plainHost(host))
}

/** Whether the pages there are those of a program on that computer, and not previews of files, which may be anybody's. */
export function isOwnProgram(host: string): boolean {
  return isOwnLoopback(host) && htmlPreviewToken(host) === undefined
}

/** Whether an address that a remote machine shows leads nowhere on this computer, which serves previews itself. */
export function shouldRouteRemoteURL(host: string, routeLocalhost: boolean): boolean {
  return routeLocalhost && isOwnProgram(host)
}

/** The host to which the machine is asked to lead. */
export function routableRemoteHost(host: string): string {
  // Not every machine knows the names below it.
  const plain = plainHost(host).replace(/^(.+\.)?localhost\.?$/, 'localhost')
  const remoteHost = LOOPBACK_OF_ANY[plain] ?? plain
  if (!/^[a-z0-9._:%-]{1,253}$/.test(remoteHost)) throw new Error('Detected URL host is not routable.')
  return remoteHost
}

/** In lower case and without the brackets of an IPv6 address. */
function plainHost(host: string): string {
  return host.toLowerCase().replace(/^\[/, '').replace(/\]$/, '')
}
