import { cyclicNeighbour } from '../../../domain/cyclic-neighbour'
import { t } from '../../../locales/i18n'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import { machineChoices } from '../../features/machines/machine-choices'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showNavigationHUD } from './navigation-hud'

let isSwitching = false

/** Connects the machine that is listed beside the shown one. */
export async function cycleServer(step: 1 | -1): Promise<void> {
  const state = shell.getState()
  if (state.connectionState !== 'connected' || isSwitching) return
  const next = cyclicNeighbour(machineChoices(state.connectionProfiles), machineId(state), step)
  if (!next || next.id === machineId(state)) return

  isSwitching = true
  showNavigationHUD(t('app.hud.connecting'), next.name)
  try {
    const snapshot = await connectToSavedMachine(next.id)
    if (snapshot) showNavigationHUD(t('app.hud.server'), next.name)
  } finally {
    isSwitching = false
  }
}
