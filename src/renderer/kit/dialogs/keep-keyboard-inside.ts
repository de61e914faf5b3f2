/** A control that vanishes or is disabled would leave the keyboard to nobody, and the dialog deaf to its keys. */
export function keepKeyboardInside(dialog: HTMLElement): void {
  // React tells nobody of what happens while it changes the page.
  dialog.addEventListener('focusout', ({ relatedTarget }) => {
    if (!relatedTarget && document.activeElement === document.body) dialog.focus()
  })
}
