import { randomUUID } from 'node:crypto'
import { InTurn } from '../../../domain/in-turn'
import type { Connection } from '../../connections/connection'
import { invalidArgument } from '../../requests/failure'

const LONGEST_PAUSE_MS = 10 * 60_000

export interface Transfer {
  /** Lets go of the file, and removes what is unfinished. May be called again. */
  close(): Promise<void>
}

interface Running {
  transfer: Transfer
  connection: Connection
  steps: InTurn
  pause: NodeJS.Timeout
}

/** The uploads and downloads under way. Each belongs to its connection and ends with it. */
export class Transfers {
  private readonly running = new Map<string, Running>()

  /** Gives the transfer's token. */
  async add(transfer: Transfer, connection: Connection): Promise<string> {
    const token = randomUUID()
    const pause = setTimeout(() => void this.end(token, connection), LONGEST_PAUSE_MS)
    this.running.set(token, { transfer, connection, steps: new InTurn(), pause })
    if (connection.isClosed) await this.end(token, connection)
    return token
  }

  /** One step at a time. The last one ends the transfer, and so does one that fails. */
  async step<Kind extends Transfer, Result extends { eof: boolean }>(
    token: string,
    connection: Connection,
    kind: new (...values: never[]) => Kind,
    take: (transfer: Kind) => Promise<Result>,
  ): Promise<Result> {
    const running = this.own(token, connection)
    const transfer = running?.transfer
    if (!running || !(transfer instanceof kind)) throw invalidArgument('The token names no running transfer.')
    running.pause.refresh()
    let result: Result | undefined
    try {
      result = await running.steps.run(() => take(transfer))
      return result
    } finally {
      if (!result || result.eof) await this.end(token, connection)
    }
  }

  /** Does nothing for a transfer that has ended, or that is another connection's. */
  async end(token: string, connection: Connection): Promise<void> {
    const running = this.own(token, connection)
    if (!running) return
    clearTimeout(running.pause)
    try {
      await running.steps.run(() => running.transfer.close())
    } finally {
      this.running.delete(token)
    }
  }

  /** Of one connection, or of all. */
  async endAll(only?: Connection): Promise<void> {
    const ends = [...this.running].map(([token, { connection }]) => this.end(token, only ?? connection))
    await Promise.allSettled(ends)
  }

  private own(token: string, connection: Connection): Running | undefined {
    const running = this.running.get(token)
    return running?.connection === connection ? running : undefined
  }
}
