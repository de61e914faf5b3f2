import { randomUUID } from 'node:crypto'
import { invalidConfirmation } from './failure'

const VALID_MS = 10 * 60_000

/** Tokens with which a client shows that its user has seen what closing or overwriting a thing will end. */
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

  /** Each token confirms one thing once. */
  redeem(token: string, subject: string): boolean {
    const confirmation = this.given.get(token)
    this.given.delete(token)
    return confirmation?.subject === subject && confirmation.expiresAt >= Date.now()
  }

  use(token: string, subject: string): void {
    if (!this.redeem(token, subject)) throw invalidConfirmation()
  }
}
