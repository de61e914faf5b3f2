import type { ServiceEvent } from '../../../domain/service/service-event'

type ServiceEventListener = (event: ServiceEvent) => void

const listeners = new Set<ServiceEventListener>()

/**
 * Follows every event of the shown machine's service, before the page's own state reflects it. Most events are
 * frames of terminals, so test the kind first. Listeners never throw.
 */
export function subscribeServiceEvent(listener: ServiceEventListener): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

/** Listeners added by another one meanwhile hear this event, too; removed ones do not. */
export function publishServiceEvent(event: ServiceEvent): void {
  for (const listener of listeners) listener(event)
}
