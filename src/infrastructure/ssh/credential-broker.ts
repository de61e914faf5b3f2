import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { chmodSync, existsSync, rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { dirname } from 'node:path'
import { atExit } from '../at-exit'
import type { CredentialReader } from '../machines/keychain-credential-store'
import { prepareSocketPath } from './private-socket'

const IDLE_LIMIT_MS = 5000
const LONGEST_REQUEST_BYTES = 128
/** Servers give up on a login after this time. */
const LONGEST_LOGIN_MS = 120_000

/**
 * Hands stored secrets to the password adapter through a socket that only the user can open. The asker writes the word
 * that was made for its ssh and ends its side; the answer is the secret, or nothing at all. Every program of the user
 * reaches the socket, and the ids of the secrets stand in a file.
 */
export class CredentialBroker {
  /** The ids that the words are good for. */
  private readonly lent = new Map<string, string>()
  private listening: Promise<string> | undefined
  /** Once it is there. */
  private socketPath: string | undefined
  private stopListening = () => {}

  constructor(
    private readonly wantedPath: string,
    private readonly store: CredentialReader,
  ) {}

  /** Gives the path of the socket. It serves until it is closed, or the application quits. */
  start(): Promise<string> {
    // macOS removes what has lain among its temporary files for some days.
    if (this.socketPath && !existsSync(this.socketPath)) this.close()
    this.listening ??= this.listen().catch(error => {
      this.close()
      throw error
    })
    return this.listening
  }

  /** A word that fetches the secret once, for a login that begins now. */
  lend(credentialId: string): string {
    const word = randomBytes(24).toString('hex')
    this.lent.set(word, credentialId)
    setTimeout(() => this.lent.delete(word), LONGEST_LOGIN_MS).unref()
    return word
  }

  close(): void {
    this.stopListening()
    this.listening = undefined
    this.socketPath = undefined
  }

  private async listen(): Promise<string> {
    const path = prepareSocketPath(this.wantedPath)
    rmSync(path, { force: true })
    const server = createServer({ allowHalfOpen: true }, socket => this.serve(socket))
    this.stopListening = atExit(() => {
      server.close()
      rmSync(path === this.wantedPath ? path : dirname(path), { recursive: true, force: true })
    })
    await once(server.listen(path), 'listening')
    chmodSync(path, 0o600)
    this.socketPath = path
    return path
  }

  private serve(socket: Socket): void {
    const refuse = () => socket.destroy()
    let request = Buffer.alloc(0)
    socket.setTimeout(IDLE_LIMIT_MS, refuse)
    socket.on('error', refuse)
    socket.on('data', chunk => {
      request = Buffer.concat([request, chunk])
      if (request.length > LONGEST_REQUEST_BYTES) refuse()
    })
    socket.on('end', () => {
      const word = request.toString()
      const credentialId = this.lent.get(word)
      this.lent.delete(word)
      if (credentialId === undefined) refuse()
      else this.store.read(credentialId).then(secret => socket.end(secret ?? ''), refuse)
    })
  }
}
