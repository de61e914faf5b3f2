/** A text that is cut short shows the whole of itself as a tooltip, where nothing else does. */
export function keepCutTextsReadable(): void {
  addEventListener('pointerover', ({ target }) => {
    if (!(target instanceof HTMLElement) || target.closest('[title]')) return
    const text = cutTextAround(target)
    if (!text) return
    text.title = text.textContent
    text.addEventListener('pointerleave', () => text.removeAttribute('title'), { once: true })
  })
}

function cutTextAround(element: HTMLElement | null): HTMLElement | null {
  if (!element) return null
  const isCut =
    element.scrollWidth > element.clientWidth && getComputedStyle(element).textOverflow === 'ellipsis'
  return isCut ? element : cutTextAround(element.parentElement)
}
