import { beginWithControls } from './keep-inside'

/** Closed until nothing above them is open any more. */
const waiting = new Set<HTMLDialogElement>()
/** Popups, each with what closes it. They give way to whatever opens beside them. */
const popups = new Map<HTMLDialogElement, () => void>()
let openedCount = 0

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

/** For what has to wait: tells later whether a dialog has come in between. */
export function watchForDialogs(): () => boolean {
  const countBefore = openedCount
  return () => openedCount !== countBefore
}

const raised = new Set<HTMLElement>()

/** Shows a popover above the highest dialog, or below what a popup shows, from now on. Returns how to remove it. */
export function keepAboveDialogs(popover: HTMLElement): () => void {
  raised.add(popover)
  raise()
  return () => {
    raised.delete(popover)
    popover.remove()
  }
}

/** Whatever stands outside the highest layer is deaf and mute, also when it is drawn above it. */
function raise(): void {
  const layer = openLayers().at(-1)
  const parent = layer ?? document.body
  for (const popover of raised) {
    if (popover.parentElement === parent) continue
    parent.append(popover)
    // What comes up over a menu just when an entry is pressed would take the press.
    if (!layer || !popups.has(layer)) popover.showPopover()
  }
  // The menus of the window edit in dialogs, too. What is open there stays so.
  const menuHome = layer ?? document.documentElement
  const menus = document.querySelector('shell-front')
  if (menus && menus.parentElement !== menuHome) menuHome.moveBefore(menus, null)
}

function openLayers(): HTMLDialogElement[] {
  return [...document.querySelectorAll<HTMLDialogElement>('dialog:modal')]
}

function open(layer: HTMLDialogElement): void {
  // Before it opens, for each gives the keyboard back to where it was.
  for (const [popup, onClose] of [...popups].reverse()) {
    if (popup.contains(layer)) continue
    popup.close()
    onClose()
  }
  layer.showModal()
  beginWithControls(layer)
  raise()
}

function close(layer: HTMLDialogElement): void {
  waiting.delete(layer)
  popups.delete(layer)
  // Closing, unlike removing, gives the keyboard back to where it was.
  layer.close()
  raise()
  // The dialog that takes this one's place comes first.
  queueMicrotask(openUncovered)
}

function openUncovered(): void {
  const question = openQuestion()
  if (question) {
    question.addEventListener('close', openUncovered, { once: true })
    return
  }
  for (const dialog of waiting) {
    if (isCovered(dialog)) continue
    waiting.delete(dialog)
    open(dialog)
  }
}

/** What the shell asks stands in a tree of its own. It has the keyboard, so nothing may cover it. */
function openQuestion(): Element | null | undefined {
  return document.querySelector('shell-front')?.shadowRoot?.querySelector('dialog:modal')
}

function isCovered(dialog: HTMLDialogElement): boolean {
  const dialogs = openLayers().filter(layer => !popups.has(layer))
  return dialogs.some(open => dialog.compareDocumentPosition(open) & Node.DOCUMENT_POSITION_FOLLOWING)
}
