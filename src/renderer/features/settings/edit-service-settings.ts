import { asOne } from '../../../domain/as-one'
import { connectedServiceId, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { type ServiceSettingsEdits, settingsStore, showSettingsFailure } from './settings-store'

/** Settings and edits belong to one service. They outlast a lost connection, but go when the window turns to another. */
export function followConnectedService(): () => void {
  const forget = () => settingsStore.setState({ service: null })
  return asOne(
    shell.subscribe(machineId, forget),
    shell.subscribe(connectedServiceId, serviceId => {
      if (serviceId !== null && serviceId !== settingsStore.getState().service?.serviceId) forget()
    }),
  )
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
