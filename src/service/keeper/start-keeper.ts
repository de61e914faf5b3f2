import { access, mkdir } from 'node:fs/promises'
import type { Socket } from 'node:net'
import { dirname, join } from 'node:path'
import { listenAlone } from '../connections/listen-alone'
import { KeeperCodec } from './link/keeper-messages'
import { serveLink } from './link/serve-link'
import { Keeper } from './terminals/keeper'

/** Settles when the keeper listens: with undefined when another one answers on the socket. */
export async function startKeeper(socketPath: string): Promise<{ ended: Promise<void> } | undefined> {
  let server = await listenAlone(socketPath)
  if (!server) return undefined
  // All shells have this name in their command lines. With "run/sh" in it, `pkill -9 -f run.sh` would end them.
  const keeper = new Keeper(join(dirname(socketPath), 'init-files'))
  const codec = new KeeperCodec()
  const sockets = new Set<Socket>()
  let isEnding = false
  let tellEnd = () => {}
  const ended = new Promise<void>(resolve => {
    tellEnd = resolve
  })
  const end = () => {
    isEnding = true
    if (server) server.close(tellEnd)
    else tellEnd()
    for (const socket of sockets) socket.end()
  }
  const accept = (socket: Socket) => {
    sockets.add(socket)
    socket.on('close', () => {
      sockets.delete(socket)
      // Not at once: all terminals would wait for the disk.
      access(socketPath).catch(listenAgain)
    })
    serveLink(socket, keeper, codec, end)
  }
  /** On Linux people remove a folder with a Mac's name from their home. The next service has to find the terminals. */
  const listenAgain = async () => {
    if (isEnding || !server) return
    server.close()
    server = undefined
    await mkdir(dirname(socketPath), { recursive: true, mode: 0o700 })
    server = await listenAlone(socketPath)
    server?.on('connection', accept)
  }
  server.on('connection', accept)
  return { ended }
}
