import { readFileSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { isWholeNumber } from '../../domain/whole-number'

const USUAL_PORT = 22
const GREETING_LIMIT_MS = 10_000

/** An installation that comes through SSH knows the server's port. The service, started by the system, does not. */
export function noteSSHPort(file: string): void {
  const port = portIn(process.env.SSH_CONNECTION?.split(' ')[3])
  // A stopped service comes back by being installed again, also on a full disk.
  if (port !== undefined && port !== notedPort(file)) writeFileSync(file, String(port), { mode: 0o600 })
}

/** Undefined unless an SSH server greets there. */
export async function answeringSSHPort(file: string): Promise<number | undefined> {
  const port = notedPort(file)
  const socket = connect({ host: '127.0.0.1', port, timeout: GREETING_LIMIT_MS })
  const greets = await new Promise<boolean>(resolve => {
    socket.once('data', greeting => resolve(greeting.includes('SSH-')))
    for (const ending of ['error', 'timeout', 'close']) socket.on(ending, () => resolve(false))
  })
  socket.destroy()
  return greets ? port : undefined
}

function notedPort(file: string): number {
  try {
    return portIn(readFileSync(file, 'utf8')) ?? USUAL_PORT
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return USUAL_PORT
    throw error
  }
}

function portIn(text: string | undefined): number | undefined {
  const port = Number(text)
  return isWholeNumber(port, 1, 65_535) ? port : undefined
}
