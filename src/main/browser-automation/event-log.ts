const MAX_EVENTS = 100

/** The last events of a page. Each has a number, so that one can ask for what came later. */
export class EventLog<Event> {
  readonly #events: (Event & { sequence: number })[] = []
  #sequence = 0

  get sequence(): number {
    return this.#sequence
  }
  get events(): readonly (Event & { sequence: number })[] {
    return this.#events
  }

  add(event: Event): void {
    this.#events.push({ ...event, sequence: ++this.#sequence })
    if (this.#events.length > MAX_EVENTS) this.#events.shift()
  }

  since(sequence: number): readonly (Event & { sequence: number })[] {
    return this.#events.filter(event => event.sequence > sequence)
  }
}

/** A log is kept as long as somebody holds it. */
export interface EventLogLease<Event> {
  state: EventLog<Event>
  release(): void
}
