/** The frame or browser page that has the keyboard instead of the page itself. */
export function focusedFrame(): HTMLElement | undefined {
  const { activeElement } = document
  return activeElement instanceof HTMLElement && /frame$/.test(activeElement.localName)
    ? activeElement
    : undefined
}
