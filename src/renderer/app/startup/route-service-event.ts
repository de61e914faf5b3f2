import type { ServiceEvent } from '../../../domain/service/service-event'
import { raiseCompletionAlarm } from '../../features/terminals/completion-alarm'
import { publishServiceEvent } from '../../model/events/service-events'
import { reloadAgentSettings } from '../../model/preferences/page-preferences'
import { shell } from '../../model/state/shell-store'
import { refreshInBackground } from '../../model/state/snapshot'

/** What the page itself does on each event of the shown machine, after everyone who listens has heard it. */
export function routeServiceEvent(event: ServiceEvent): void {
  try {
    publishServiceEvent(event)
  } catch (failure) {
    // A faulty listener must not hide that the machine is lost.
    reportError(failure)
  }
  switch (event.kind) {
    case 'disconnected':
      showDisconnected(event.reason)
      return
    case 'terminalFrame':
    case 'fileChanged':
    case 'directoryChanged':
      return
    case 'terminalTaskCompleted':
      raiseCompletionAlarm(event)
      return
    case 'terminalExited':
      raiseCompletionAlarm(event)
      break
    case 'stateChanged':
      if (event.reason === 'AGENT_SETTINGS_CHANGED') void reloadAgentSettings()
  }
  refreshInBackground()
}

function showDisconnected(reason: string): void {
  shell.setState({ connectionState: 'disconnected', connectionFailureReason: reason, currentLease: null })
}
