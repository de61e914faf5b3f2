import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { pipeline } from 'node:stream/promises'
import { APP_ORIGIN } from '../chromium/web-app'
import type { MediaAnswer } from '../files'
import { isMediaHost } from '../media-host'
import { makeLoopbackCertificate } from './loopback-certificate'

export interface MediaServer {
  port: number
  /** Names the server's key to Chromium. */
  keyHash: string
}

/**
 * A stock Chromium lets nobody add a scheme of its own. Window pages therefore reach private addresses through this
 * server, over https, since their content policy refuses anything else.
 */
export async function startMediaServer(
  answer: (address: string, range: string | null) => Promise<MediaAnswer>,
): Promise<MediaServer> {
  const { keyHash, ...certificate } = makeLoopbackCertificate()
  // Without a list, Node.js reads that of all authorities, for clients that nobody asks for a certificate.
  const server = createServer({ ...certificate, ca: [] }, async (request, response) => {
    if (!isMediaHost(request.headers.host ?? '')) return void response.writeHead(403).end()
    const { status, headers, body } = await answer(
      `quillfen-media:/${request.url}`,
      request.headers.range ?? null,
    )
    response.writeHead(status, {
      ...headers,
      'access-control-allow-origin': APP_ORIGIN,
      // Without it, media elements refuse the answer.
      'cross-origin-resource-policy': 'cross-origin',
    })
    if (!body) return void response.end()
    // The page may stop listening at any moment, and the file may fail. Either ends the connection.
    await pipeline(body, response).catch(() => {})
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve)
  })
  return { port: (server.address() as AddressInfo).port, keyHash }
}
