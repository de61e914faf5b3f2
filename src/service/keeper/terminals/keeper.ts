/*
 * Keeps the running terminals by id and turns what each one reports into events that carry this
 * id. Most events reach only those who listen at that moment. Finished commands and exits are also
 * stored, until they are acknowledged or their terminal is ended, so a listener that joins later
 * still gets them. Ending a terminal moves it from `terminals` to `ending` while its program
 * stops. `whenEmpty` waits for both to be empty, `whenUnused` also for programs left running, and
 * `endAll` bars new terminals first.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { HeldTerminal, KeeperEvent, NewTerminal } from '../../keeper-link'
import { entityNotFound, Failure } from '../../requests/failure'
import { hasOutlivingPrograms } from '../programs/outliving-programs'
import { OutputTurns } from './output-turns'
import { Terminal } from './terminal'

const LOOK_EVERY_MS = 60_000

/** Holds the terminals, and what has happened in them until somebody has heard of it. */
export class Keeper {
  private readonly terminals = new Map<string, Terminal>()
  private readonly ending = new Set<Promise<void>>()
  /**
   * By event id. A map keeps the order of insertion, so a new listener hears the events in the
   * order in which they happened.
   */
  private readonly unacknowledged = new Map<string, KeeperEvent>()
  private readonly listeners = new Set<(event: KeeperEvent) => void>()
  private readonly turns = new OutputTurns()
  private readonly emptied: (() => void)[] = []
  private isEnding = false

  /** `shellFiles` is a folder for what shells read when they start. */
  constructor(private readonly shellFiles: string) {}

  get held(): HeldTerminal[] {
    return [...this.terminals.values()].map(({ held }) => held)
  }

  open(request: NewTerminal): void {
    if (this.isEnding) throw new Failure('KEEPER_ENDING', 'The terminals of this machine are being ended.')
    const { terminalId } = request
    const terminal = new Terminal(request, this.shellFiles, this.turns, {
      statusChanged: ({ title, folder, appKind }) => {
        if (title !== undefined) this.tell({ kind: 'title', terminalId, title })
        if (folder !== undefined) this.tell({ kind: 'folder', terminalId, folder })
        if (appKind !== undefined) this.tell({ kind: 'foregroundProgram', terminalId, appKind })
      },
      programStatusChanged: status => this.tell({ kind: 'programStatus', terminalId, status }),
      rang: () => this.tell({ kind: 'bell', terminalId }),
      commandStarted: () => this.tell({ kind: 'commandStarted', terminalId }),
      prompted: () => this.tell({ kind: 'prompted', terminalId }),
      commandFinished: (command, durationMs, exitCode) => {
        this.tellUntilHeard(eventId => ({
          kind: 'commandFinished',
          eventId,
          terminalId,
          command,
          durationMs,
          exitCode,
        }))
      },
      exited: exitCode => this.tellUntilHeard(eventId => ({ kind: 'exited', eventId, terminalId, exitCode })),
    })
    // Reached only if the constructor has not thrown, so a terminal that failed to start is never
    // held.
    this.terminals.set(terminalId, terminal)
  }

  find(terminalId: string): Terminal {
    const terminal = this.terminals.get(terminalId)
    if (!terminal) throw entityNotFound()
    return terminal
  }

  resize(sizes: readonly { terminalId: string; rows: number; columns: number }[]): void {
    // A size for a terminal that has gone meanwhile is skipped, and the others still get theirs.
    for (const { terminalId, rows, columns } of sizes) this.terminals.get(terminalId)?.resize(columns, rows)
  }

  setScrollback(lines: number): void {
    for (const terminal of this.terminals.values()) terminal.setScrollback(lines)
  }

  /** The terminal is forgotten at once; its program gets some seconds. */
  end(terminalId: string): void {
    const terminal = this.terminals.get(terminalId)
    if (!terminal) return
    this.terminals.delete(terminalId)
    for (const [eventId, event] of this.unacknowledged) {
      if ('terminalId' in event && event.terminalId === terminalId) this.unacknowledged.delete(eventId)
    }
    // The callback may name `ended` before it is assigned, since `finally` never runs it
    // synchronously.
    const ended = terminal.end().finally(() => this.ending.delete(ended))
    this.ending.add(ended)
    // `splice(0)` empties the list as it hands it over, so each waiting call is told once.
    if (this.terminals.size === 0) for (const tell of this.emptied.splice(0)) tell()
  }

  /** Settles when no terminal is held any more and every program has ended. */
  async whenEmpty(): Promise<void> {
    // Checked anew after each wait, since a terminal may have been opened while the last programs
    // were ending.
    while (this.terminals.size > 0 || this.ending.size > 0) {
      if (this.terminals.size > 0) await new Promise<void>(resolve => this.emptied.push(resolve))
      await Promise.all(this.ending)
    }
  }

  /** Settles when nobody would miss a program if this process ended. */
  async whenUnused(): Promise<void> {
    await this.whenEmpty()
    // Programs left running give no sign when they end, hence the repeated look. Terminals may
    // open during the pause, so emptiness is awaited again before the next one.
    while (hasOutlivingPrograms()) {
      await sleep(LOOK_EVERY_MS)
      await this.whenEmpty()
    }
  }

  /** For good: no terminal starts any more. */
  endAll(): Promise<void> {
    this.isEnding = true
    for (const terminalId of [...this.terminals.keys()]) this.end(terminalId)
    return this.whenEmpty()
  }

  acknowledge(eventId: string): void {
    this.unacknowledged.delete(eventId)
  }

  /** Begins with what nobody has acknowledged yet. */
  onEvent(listener: (event: KeeperEvent) => void): () => void {
    // Replay and registration happen in one synchronous step, so no event from a terminal can fall
    // between them and be missed.
    for (const event of this.unacknowledged.values()) listener(event)
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  private tell(event: KeeperEvent): void {
    for (const listener of this.listeners) listener(event)
  }

  private tellUntilHeard(event: (eventId: string) => KeeperEvent): void {
    const eventId = randomUUID()
    // Stored before it is told: a listener that acknowledges at once would otherwise delete
    // nothing, and the event would stay.
    this.unacknowledged.set(eventId, event(eventId))
    this.tell(event(eventId))
  }
}
