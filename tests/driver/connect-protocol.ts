import { WebSocket } from 'ws'
import { Protocol } from '../../src/shell/chromium/protocol'

/** Connects with a running Chromium or Node.js as their developer tools do. */
export async function connectProtocol(address: string): Promise<Protocol> {
  const socket = new WebSocket(address, { perMessageDeflate: false })
  const protocol = new Protocol(text => socket.send(text))
  socket.on('message', data => protocol.receive(data.toString()))
  socket.on('close', () => protocol.end())
  await new Promise((resolve, reject) => {
    socket.once('open', resolve).once('error', reject)
  })
  return protocol
}
