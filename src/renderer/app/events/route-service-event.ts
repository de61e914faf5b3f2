import type { ServiceEvent } from '../../../domain/service/service-event'
import { reloadAgentSettings } from '../preferences/page-preferences'
import { shell } from '../state/shell-store'
import { refreshInBackground } from '../state/snapshot'
import { raiseCompletionAlarm } from '../terminals/completion-alarm'
import { publishServiceEvent } from './service-events'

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
