import { cyclicNeighbour } from '../../../domain/cyclic-neighbour'
import { t } from '../../../locales/i18n'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import { machineChoices } from '../../features/machines/machine-choices'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showNavigationHUD } from './navigation-hud'

/** What the last press has led to, until it shows or will not. The next press leads on from there. */
let coming: { id: string } | undefined

/** Connects the machine that is listed beside the shown one. */
export async function cycleServer(step: 1 | -1): Promise<void> {
  const state = shell.getState()
  if (state.connectionState !== 'connected') return
  const from = coming?.id ?? machineId(state)
  const next = cyclicNeighbour(machineChoices(state.connectionProfiles), from, step)
  if (!next || next.id === from) return

  const own = { id: next.id }
  coming = own
  showNavigationHUD(t('app.hud.connecting'), next.name)
  try {
    const snapshot = await connectToSavedMachine(next.id)
    if (snapshot) showNavigationHUD(t('app.hud.server'), next.name)
  } finally {
    if (coming === own) coming = undefined
  }
}
