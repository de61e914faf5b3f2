import type { HudModel } from '../dialog-model'
import { element } from './element'
import { frontRoot } from './front-root'
import { spoken } from './spoken'

/** The island in the middle of the window that names where the user has got to. It takes neither keys nor presses. */
export async function drawHud(model: HudModel | null): Promise<void> {
  const front = await frontRoot
  front.querySelector('.hud')?.remove()
  spoken.textContent = model ? `${model.title}, ${model.label}` : ''
  if (!model) return
  const island = element(
    'div',
    { className: 'hud' },
    element('small', {}, model.title),
    element('strong', {}, model.label),
  )
  island.onanimationend = () => {
    island.remove()
    spoken.textContent = ''
  }
  addEventListener('blur', () => island.remove(), { once: true })
  front.append(island)
}
