import { randomUUID } from 'node:crypto'
import type { ConnectionAttempt } from '../../domain/workspaces/snapshot'
import { CAPABILITIES } from '../../infrastructure/wire/capabilities'
import { PROTOCOL_MAJOR } from '../../infrastructure/wire/protocol-versions'
import type { ClientHello } from './message-codec'

/** The attempts travel in every snapshot. */
const MOST_DEVICES = 200
const LONGEST_TEXT = 1000

/** The latest hello of each device since the service started. */
export class ConnectionAttempts {
  private readonly attempts = new Map<string, Omit<ConnectionAttempt, 'active'>>()
  private readonly openConnections = new Map<string, number>()

  /** Returns what to call when the connection has closed. */
  note(hello: ClientHello): () => void {
    const deviceId = shortened(hello.deviceId)
    // The installer only wants to know whether somebody answers.
    if (deviceId === '') return () => {}
    const rejectionReason = shortened(whyUnfit(hello))
    // Deleted first, so that the map stays in the order of the hellos.
    this.attempts.delete(deviceId)
    this.attempts.set(deviceId, {
      id: randomUUID(),
      deviceName: shortened(hello.deviceName),
      deviceId,
      clientVersion: shortened(hello.terminalVersion),
      attemptedAtUnixMs: String(Date.now()),
      accepted: rejectionReason === '',
      rejectionReason,
    })
    if (this.attempts.size > MOST_DEVICES) this.attempts.delete(this.attempts.keys().next().value!)
    this.count(deviceId, 1)
    return () => this.count(deviceId, -1)
  }

  newestFirst(): ConnectionAttempt[] {
    return [...this.attempts.values()]
      .map(attempt => ({ ...attempt, active: this.openConnections.has(attempt.deviceId) }))
      .reverse()
  }

  private count(deviceId: string, change: number): void {
    const open = (this.openConnections.get(deviceId) ?? 0) + change
    if (open > 0) this.openConnections.set(deviceId, open)
    else this.openConnections.delete(deviceId)
  }
}

function shortened(text: string): string {
  return text.slice(0, LONGEST_TEXT)
}

/** The client itself names what is missing. This is for the list of connections that other clients show. */
function whyUnfit({ protocolMajor, capabilities }: ClientHello): string {
  if (protocolMajor !== PROTOCOL_MAJOR) return `It speaks protocol ${protocolMajor}, not ${PROTOCOL_MAJOR}.`
  const unknown = capabilities.filter(name => !CAPABILITIES.includes(name))
  return unknown.length > 0 ? `It needs what this service does not know: ${unknown.join(', ')}.` : ''
}
