/** The frame or browser page that has the keyboard instead of the page itself. */
export function focusedFrame(): HTMLElement | undefined {
  const { activeElement } = document
  return activeElement instanceof HTMLElement && /frame$/.test(activeElement.localName)
    ? activeElement
    : undefined
}

/** Where the page shows a site, which gets the keyboard from there a moment later. */
export function isPlaceOfSite({ style, tabIndex }: HTMLElement): boolean {
  if (style.anchorName === '' || tabIndex !== 0) return false
  const sites = document.querySelectorAll<HTMLElement>('.shell-site')
  return [...sites].some(site => site.style.positionAnchor === style.anchorName)
}

/** What has the keyboard in this document, also inside a component. */
export function focusedElement(): HTMLElement {
  let focused = document.activeElement
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement
  return focused instanceof HTMLElement ? focused : document.body
}
