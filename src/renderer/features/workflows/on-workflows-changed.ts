import { subscribeServiceEvent } from '../../model/events/service-events'

/** Calls whenever the shown machine's workflows, runs or one-time requests have changed. */
export function onWorkflowsChanged(listener: () => void): () => void {
  return subscribeServiceEvent(event => {
    if (event.kind === 'stateChanged' && event.reason === 'WORKFLOWS_CHANGED') listener()
  })
}
