import type { Socket } from 'node:net'
import { dirname, join } from 'node:path'
import { listenAlone } from '../connections/listen-alone'
import { KeeperCodec } from './link/keeper-messages'
import { serveLink } from './link/serve-link'
import { Keeper } from './terminals/keeper'

/** Settles when the keeper listens: with undefined when another one answers on the socket. */
export async function startKeeper(socketPath: string): Promise<{ ended: Promise<void> } | undefined> {
  const server = await listenAlone(socketPath)
  if (!server) return undefined
  // All shells have this name in their command lines. With "run/sh" in it, `pkill -9 -f run.sh` would end them.
  const keeper = new Keeper(join(dirname(socketPath), 'init-files'))
  const codec = new KeeperCodec()
  const sockets = new Set<Socket>()
  const ended = new Promise<void>(resolve => server.on('close', resolve))
  const end = () => {
    server.close()
    for (const socket of sockets) socket.end()
  }
  server.on('connection', socket => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    serveLink(socket, keeper, codec, end)
  })
  return { ended }
}
