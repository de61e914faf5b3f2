/** Closed until nothing above them is open any more. */
const waiting = new Set<HTMLDialogElement>()
/** Popups, each with what closes it. They give way to whatever opens beside them. */
const popups = new Map<HTMLDialogElement, () => void>()
const listeners = new Set<(isOpen: boolean) => void>()
let openedCount = 0
let isPageCovered = false
/** What had the keyboard then. */
let keyboardBelow: Element | null = null

/**
 * Opens a dialog above the page, and returns how to close it. A later place in the document is a higher one: a
 * dialog that comes by itself waits below what the user is busy with.
 */
export function openDialog(dialog: HTMLDialogElement): () => void {
  openedCount++
  waiting.add(dialog)
  openUncovered()
  return () => close(dialog)
}

/** Opens a popup, which the user has asked for, above everything else. */
export function openPopup(popup: HTMLDialogElement, onClose: () => void): () => void {
  popups.set(popup, onClose)
  open(popup)
  return () => close(popup)
}

/** Whether anything covers the page, so that its keys and commands rest. */
export function isLayerOpen(): boolean {
  return document.querySelector('dialog:modal') !== null
}

export function isDialogOpen(): boolean {
  return openLayers().some(layer => !popups.has(layer))
}

/** Tells when the page is covered, and when it can be used again. */
export function watchLayers(listener: (isOpen: boolean) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** For what has to wait: tells later whether a dialog has come in between. */
export function watchForDialogs(): () => boolean {
  const countBefore = openedCount
  return () => openedCount !== countBefore
}

const raised = new Set<HTMLElement>()

/** Shows a popover above the highest dialog from now on, and returns how to remove it. */
export function keepAboveDialogs(popover: HTMLElement): () => void {
  raised.add(popover)
  raise()
  return () => {
    raised.delete(popover)
    popover.remove()
  }
}

/** Whatever stands outside the highest dialog is deaf and mute, also when it is drawn above it. */
function raise(): void {
  const parent = openLayers().findLast(layer => !popups.has(layer)) ?? document.body
  for (const popover of raised) {
    if (popover.parentElement === parent) continue
    parent.append(popover)
    popover.showPopover()
  }
}

function openLayers(): HTMLDialogElement[] {
  return [...document.querySelectorAll<HTMLDialogElement>('dialog:modal')]
}

function open(layer: HTMLDialogElement): void {
  if (!isPageCovered) {
    keyboardBelow = document.activeElement
    tellPageCovered(true)
  }
  layer.showModal()
  raise()
  for (const [popup, onClose] of popups) if (!popup.contains(layer)) onClose()
}

function close(layer: HTMLDialogElement): void {
  waiting.delete(layer)
  popups.delete(layer)
  // Closing, unlike removing, gives the keyboard back to where it was.
  layer.close()
  raise()
  // The dialog that takes this one's place comes first.
  queueMicrotask(openUncovered)
  if (!isPageCovered || isLayerOpen()) return
  // A dialog gives it back to the popup that it was opened from, which has given way.
  if (document.activeElement === document.body && keyboardBelow instanceof HTMLElement)
    keyboardBelow.focus({ preventScroll: true })
  tellPageCovered(false)
}

function tellPageCovered(isCovered: boolean): void {
  isPageCovered = isCovered
  for (const listener of listeners) listener(isCovered)
}

function openUncovered(): void {
  for (const dialog of waiting) {
    if (isCovered(dialog)) continue
    waiting.delete(dialog)
    open(dialog)
  }
}

function isCovered(dialog: HTMLDialogElement): boolean {
  return openLayers().some(
    layer => !popups.has(layer) && dialog.compareDocumentPosition(layer) & Node.DOCUMENT_POSITION_FOLLOWING,
  )
}
