import { connectedServiceId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { type ServiceSettingsEdits, settingsStore, showSettingsFailure } from './settings-store'

/** Settings and edits belong to one service, and go when the window leaves it. */
export function followConnectedService(): () => void {
  return shell.subscribe(connectedServiceId, () => settingsStore.setState({ service: null }))
}

/** Returns how to give up waiting. */
export function readServiceSettings(serviceId: string, onFailed: () => void): () => void {
  let isWanted = true
  const isDue = () => isWanted && connectedServiceId(shell.getState()) === serviceId
  quilfen.getServiceSettings().then(
    settings => isDue() && settingsStore.setState({ service: { serviceId, settings, edits: {} } }),
    failure => {
      if (!isDue()) return
      showSettingsFailure(failure)
      onFailed()
    },
  )
  return () => {
    isWanted = false
  }
}

export function editServiceSettings(edits: ServiceSettingsEdits): void {
  settingsStore.setState(({ service }) => ({
    service: service && { ...service, edits: { ...service.edits, ...edits } },
  }))
}

/** Lays the edits over what the service has by now. Without any it is left alone. */
export async function saveServiceSettings(): Promise<void> {
  const { service } = settingsStore.getState()
  if (!service || Object.keys(service.edits).length === 0) return
  const { serviceId, edits } = service
  const latest = await quilfen.getServiceSettings()
  const settings = await quilfen.replaceServiceSettings({ ...latest, ...edits }, serviceId)
  if (settingsStore.getState().service === service) {
    settingsStore.setState({ service: { serviceId, settings, edits: {} } })
  }
}
