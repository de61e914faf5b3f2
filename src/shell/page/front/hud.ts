import type { HudModel } from '../dialog-model'
import { element } from './element'
import { frontRoot } from './front-root'

/** The island in the middle of the window that names where the user has got to. It takes neither keys nor presses. */
export async function drawHud(model: HudModel | null): Promise<void> {
  const front = await frontRoot
  front.querySelector('.hud')?.remove()
  if (!model) return
  const island = element(
    'div',
    { className: 'hud', role: 'status' },
    element('small', {}, model.title),
    element('strong', {}, model.label),
  )
  island.onanimationend = () => island.remove()
  addEventListener('blur', () => island.remove(), { once: true })
  front.append(island)
}
