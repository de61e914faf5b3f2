import { Failure } from '../requests/failure'
import type { Connection } from './connection'
import type { MessageCodec } from './message-codec'

const STATE_DELAY_MS = 50
const NAMES_EVERY_MS = 1000
const WORKFLOWS_EVERY_MS = 500

export type StateChangeReason =
  'STATE_CHANGED' | 'AGENT_SETTINGS_CHANGED' | 'WORKFLOWS_CHANGED' | 'RESYNC_REQUIRED'

/** Tells clients what they did not ask for. Connections that only transfer files are told nothing. */
export class Announcements {
  private sequence = 0
  private stateTimer: NodeJS.Timeout | undefined
  private stateDueAt = Number.POSITIVE_INFINITY
  private stateSentAt = 0
  private workflowsTimer: NodeJS.Timeout | undefined
  private workflowsSentAt = 0

  constructor(
    private readonly codec: MessageCodec,
    private readonly connections: ReadonlySet<Connection>,
  ) {}

  controlConnections(): Connection[] {
    return [...this.connections].filter(connection => connection.attachmentId !== '')
  }

  /** An event body has one member, named after its kind. Gives the event's number. */
  tell(body: object, connections = this.controlConnections()): number {
    const event = this.codec.encodeEvent(++this.sequence, body)
    for (const connection of connections) connection.send(event)
    return this.sequence
  }

  /** For what is to be shown: only the client that was used last hears of it, or every computer would jump. */
  tellUser(body: object): void {
    this.tell(body, [this.requireUser()])
  }

  /** When one of the client's connections was last used. */
  lastUseBy(attachmentId: string): number {
    const own = this.controlConnections().filter(connection => connection.attachmentId === attachmentId)
    return Math.max(...own.map(({ usedAt }) => usedAt))
  }

  /** The client that was used last, by its latest connection. Throws when there is none. */
  requireUser(): Connection {
    const usedLast = this.controlConnections()
      .toSorted((one, other) => one.usedAt - other.usedAt)
      .at(-1)
    if (usedLast) return usedLast
    throw new Failure('NO_WINDOW', 'No window of Quillfen Terminal is connected to this machine.')
  }

  /** Every such event makes each window fetch the whole snapshot, so several changes share one. */
  stateChanged(): void {
    this.stateDue(performance.now() + STATE_DELAY_MS)
  }

  /** Titles and folders can change many times a second, since programs animate them. */
  namesChanged(): void {
    this.stateDue(Math.max(performance.now() + STATE_DELAY_MS, this.stateSentAt + NAMES_EVERY_MS))
  }

  /** Every step of a run is a change, and each such event makes windows read their lists again as well. */
  workflowsChanged(): void {
    const waitMs = Math.max(STATE_DELAY_MS, this.workflowsSentAt + WORKFLOWS_EVERY_MS - performance.now())
    this.workflowsTimer ??= setTimeout(() => {
      this.workflowsTimer = undefined
      this.workflowsSentAt = performance.now()
      this.tellStateChanged('WORKFLOWS_CHANGED')
    }, waitMs)
  }

  /** Follows the reply to the request that made the change. */
  tellStateChanged(reason: StateChangeReason): void {
    setImmediate(() => {
      for (const connection of this.controlConnections()) {
        connection.whenFree(reason, () => this.tell({ stateChanged: { reason } }, [connection]))
      }
    })
  }

  private stateDue(at: number): void {
    if (at >= this.stateDueAt) return
    clearTimeout(this.stateTimer)
    this.stateDueAt = at
    this.stateTimer = setTimeout(() => {
      this.stateDueAt = Number.POSITIVE_INFINITY
      this.stateSentAt = performance.now()
      this.tellStateChanged('STATE_CHANGED')
    }, at - performance.now())
  }
}
