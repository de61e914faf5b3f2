import { randomUUID } from 'node:crypto'
import { invalidConfirmation } from '../requests/failure'

const VALID_MS = 10 * 60_000

/** Tokens with which a client shows that its user has seen what closing a thing will end. */
export class Confirmations {
  private readonly given = new Map<string, { subject: string; expiresAt: number }>()

  /** The subject names a thing in the state that the user was asked about. */
  give(subject: string): string {
    const now = Date.now()
    for (const [token, { expiresAt }] of this.given) if (expiresAt < now) this.given.delete(token)
    const token = randomUUID()
    this.given.set(token, { subject, expiresAt: now + VALID_MS })
    return token
  }

  /** Each token closes one thing once. */
  use(token: string, subject: string): void {
    const confirmation = this.given.get(token)
    this.given.delete(token)
    if (!confirmation || confirmation.subject !== subject || confirmation.expiresAt < Date.now()) {
      throw invalidConfirmation()
    }
  }
}
