import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { StateFile } from '../state/state-file'
import type { Terminals } from './terminals'

const KEPT_MS = 60_000

/** Where the user does not want to keep terminals without a client, they end a minute after the last one has left. */
export class Retention {
  private timer: NodeJS.Timeout | undefined

  constructor(
    private readonly terminals: Terminals,
    private readonly settings: StateFile<ServiceSettings>,
  ) {
    this.clientsLeft()
  }

  clientArrived(): void {
    clearTimeout(this.timer)
    this.terminals.wake()
  }

  clientsLeft(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => {
      if (!this.settings.value.retainSessionsAfterLastDetach) this.terminals.sleep()
    }, KEPT_MS).unref()
  }
}
