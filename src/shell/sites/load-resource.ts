/*
 * Asks Chromium over the session to load the address, then reads the stream it hands back piece by
 * piece into one array, all within the caller's time limit.
 */
import type { Session } from '../chromium/protocol'
import { inTime } from '../in-time'

/** Fetches an address as the page would, without its cookies. Rejects unless the server has answered well. */
export async function loadResource(
  session: Session,
  frameId: string,
  url: string,
  limitMs: number,
): Promise<Uint8Array> {
  const content = await inTime(load(session, frameId, url), limitMs)
  // Even an empty reply is an object and so truthy; only a missing result ends here.
  if (!content) throw new Error(`${url} does not answer.`)
  return content
}

async function load(session: Session, frameId: string, url: string): Promise<Uint8Array> {
  const options = { includeCredentials: false, disableCache: true }
  const { resource } = await session.send('Network.loadNetworkResource', { frameId, url, options })
  const { success, httpStatusCode = 0, stream: handle, netErrorName } = resource
  // Without a status the default 0 passes, so success and the stream decide; a 304 is refused.
  if (!success || !handle || httpStatusCode >= 300) {
    throw new Error(`${url} cannot be read: ${netErrorName ?? httpStatusCode}`)
  }
  const parts: Buffer[] = []
  for (;;) {
    const { data, base64Encoded, eof } = await session.send('IO.read', { handle })
    parts.push(Buffer.from(data, base64Encoded ? 'base64' : 'utf8'))
    if (eof) break
  }
  session.send('IO.close', { handle })
  return Buffer.concat(parts)
}
