/** Closed until nothing above them is open any more. */
const waiting = new Set<HTMLDialogElement>()
let openedCount = 0
let postponedFocus: (() => void) | undefined

/**
 * Opens a dialog above the page, and returns how to close it. A later place in the document is a higher one: a
 * dialog that comes by itself waits below what the user is busy with.
 */
export function openInOrder(dialog: HTMLDialogElement): () => void {
  openedCount++
  waiting.add(dialog)
  openUncovered()
  return () => {
    waiting.delete(dialog)
    // Closing, unlike removing, gives the keyboard back to where it was.
    dialog.close()
    raiseLayers()
    // The dialog that takes this one's place comes first.
    queueMicrotask(() => {
      openUncovered()
      if (postponedFocus) focusAfterDialogs(postponedFocus)
    })
  }
}

export function isDialogOpen(): boolean {
  return document.querySelector('dialog:modal') !== null
}

/** Nothing behind a dialog can take the keyboard. What has asked for it last gets it when they are all closed. */
export function focusAfterDialogs(focus: () => void): void {
  postponedFocus = isDialogOpen() ? focus : undefined
  if (!postponedFocus) focus()
}

/** For what has to wait: tells later whether a dialog has come in between. */
export function watchForDialogs(): () => boolean {
  const countBefore = openedCount
  return () => openedCount !== countBefore
}

const layers = new Set<HTMLElement>()

/** Shows a popover above the highest dialog from now on, and returns how to remove it. */
export function keepAboveDialogs(layer: HTMLElement): () => void {
  layers.add(layer)
  raiseLayers()
  return () => {
    layers.delete(layer)
    layer.remove()
  }
}

/** Whatever stands outside the highest dialog is deaf and mute, also when it is drawn above it. */
function raiseLayers(): void {
  const parent = [...document.querySelectorAll('.modal-backdrop:modal')].at(-1) ?? document.body
  for (const layer of layers) {
    if (layer.parentElement === parent) continue
    parent.append(layer)
    layer.showPopover()
  }
}

function openUncovered(): void {
  for (const dialog of waiting) {
    if (isCovered(dialog)) continue
    waiting.delete(dialog)
    dialog.showModal()
    raiseLayers()
  }
}

function isCovered(dialog: HTMLDialogElement): boolean {
  return [...document.querySelectorAll('dialog:modal')].some(
    open => dialog.compareDocumentPosition(open) & Node.DOCUMENT_POSITION_FOLLOWING,
  )
}
