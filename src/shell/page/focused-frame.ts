/** The frame or browser page that has the keyboard instead of the page itself. */
export function focusedFrame(): HTMLElement | undefined {
  const { activeElement } = document
  return activeElement instanceof HTMLElement && /frame$/.test(activeElement.localName)
    ? activeElement
    : undefined
}

/** What has the keyboard in this document, also inside a component. */
export function focusedElement(): HTMLElement {
  let focused = document.activeElement
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement
  return focused instanceof HTMLElement ? focused : document.body
}
