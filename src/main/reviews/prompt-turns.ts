interface Holder {
  readonly state: { open: boolean }
}

/** Lets one window at a time type a prompt into a pane, so that an agent gets each by itself. */
export class PromptTurns {
  readonly #holders = new Map<string, Holder>()

  take(machineId: string, paneId: string, window: Holder): boolean {
    const pane = placeOf(machineId, paneId)
    const present = this.#holders.get(pane)
    if (present && present !== window && present.state.open) return false
    this.#holders.set(pane, window)
    return true
  }

  /** Whether the window had it. */
  end(machineId: string, paneId: string, window: Holder): boolean {
    const pane = placeOf(machineId, paneId)
    return this.#holders.get(pane) === window && this.#holders.delete(pane)
  }
}

function placeOf(machineId: string, paneId: string): string {
  return `${machineId}\0${paneId}`
}
