/** Puts the keyboard into a pane that is about to be drawn. */
export function giveKeyboardTo(paneId: string): void {
  // React draws before the next frame, but a pane that is new to the window needs one more to be there.
  requestAnimationFrame(() => requestAnimationFrame(() => focusInput(paneId)))
}

function focusInput(paneId: string): void {
  const input = `[data-pane-id="${CSS.escape(paneId)}"] .terminal-native-input`
  document.querySelector<HTMLElement>(input)?.focus({ preventScroll: true })
}
