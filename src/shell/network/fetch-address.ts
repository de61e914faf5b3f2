/*
 * Downloads over HTTPS through a CONNECT tunnel that our proxy opens, logged in as the core, with
 * TLS running inside the tunnel. One time limit spans the tunnel, the request and the reading of
 * the body. A status other than 200 throws, whether it comes from the proxy or the server, so a
 * redirect fails too.
 */
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { get } from 'node:https'
import type { Socket } from 'node:net'
import { connect } from 'node:tls'
import { proxyAddress, proxyLogin } from './proxy'

/** The core itself, as our proxy knows it. */
const CORE_PARTITION = 'core'

/** Fetches a secure address on the way that the system's settings name, with nothing that any site has stored. */
export async function fetchAddress(url: string, limitMs: number): Promise<Uint8Array> {
  const signal = AbortSignal.timeout(limitMs)
  const { hostname } = new URL(url)
  const socket = await openTunnel(hostname, signal)
  // The socket is already open and carries no host name, so TLS has to be told which one to ask
  // for and to check the certificate against.
  const asked = get(url, { signal, createConnection: () => connect({ socket, servername: hostname }) })
  const [answer] = (await once(asked, 'response', { signal })) as [IncomingMessage]
  if (answer.statusCode !== 200) throw new Error(`${url} answers with ${answer.statusCode}.`)
  return Buffer.concat(await answer.toArray())
}

async function openTunnel(hostname: string, signal: AbortSignal): Promise<Socket> {
  const { username, password } = proxyLogin(CORE_PARTITION)
  const authorization = `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}`
  const asked = request({
    ...proxyAddress(),
    method: 'CONNECT',
    path: `${hostname}:443`,
    headers: { 'proxy-authorization': authorization },
    signal,
  }).end()
  // Node.js emits this event for whatever status answers a CONNECT, so a refusal shows only in the
  // code.
  const [{ statusCode }, socket] = (await once(asked, 'connect', { signal })) as [IncomingMessage, Socket]
  if (statusCode !== 200) throw new Error(`${hostname} cannot be reached.`)
  return socket
}
