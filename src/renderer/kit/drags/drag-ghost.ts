import { toStylePixels } from '../look/style-pixels'

const MAX_WIDTH = 260
const OFFSET = { x: 12, y: 10 }

/** A copy of what is dragged, to follow the pointer. */
export function createElementDragGhost(dragged: HTMLElement): HTMLElement {
  const ghost = dragged.cloneNode(true) as HTMLElement
  for (const excluded of ghost.querySelectorAll('[data-drag-ghost-exclude]')) excluded.remove()
  ghost.removeAttribute('id')
  ghost.style.width = `${Math.min(dragged.offsetWidth, MAX_WIDTH)}px`
  return addGhost(ghost)
}

export function createLabelDragGhost(text: string): HTMLElement {
  const ghost = document.createElement('div')
  const label = document.createElement('span')
  label.textContent = text
  ghost.append(label)
  return addGhost(ghost)
}

/** The browser, which draws the drags of files, takes a picture of the ghost right after this event. */
export function setFileDragGhost(dataTransfer: DataTransfer, text: string): void {
  const ghost = createLabelDragGhost(text)
  ghost.style.translate = '-100%'
  dataTransfer.setDragImage(ghost, -OFFSET.x, -OFFSET.y)
  requestAnimationFrame(() => ghost.remove())
}

export function placeDragGhost(ghost: HTMLElement, { clientX, clientY }: PointerEvent): void {
  const [x, y] = [toStylePixels(clientX) + OFFSET.x, toStylePixels(clientY) + OFFSET.y]
  ghost.style.translate = `${Math.round(x)}px ${Math.round(y)}px`
}

function addGhost(ghost: HTMLElement): HTMLElement {
  ghost.classList.add('pointer-drag-ghost')
  ghost.ariaHidden = 'true'
  document.body.append(ghost)
  return ghost
}
