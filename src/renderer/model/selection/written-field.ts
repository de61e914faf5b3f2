import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { shell } from '../state/shell-store'
import { frontLeafId } from './front-view'

type Field = HTMLInputElement | HTMLTextAreaElement

/** Whoever has pressed nothing in a site for so long reads there, whatever they have written before. */
const READS_AFTER_MS = 30_000

/** Where the user is in the middle of a text, until another key or a press ends that. */
let written: Field | null = null
/** Whoever has pressed Enter there waits for what comes of it, and types on for that. */
let sent: EventTarget | null = null
/** The site in whose text the user is, and since when. */
let writtenSite: { id: string; at: number } | null = null
/** Nobody writes in a page without a window. */
let keyboardPlace = (): Element | null => null

export function followWriting(): void {
  keyboardPlace = () => {
    let place = document.activeElement
    // The shell's own questions are components.
    while (place?.shadowRoot?.activeElement) place = place.shadowRoot.activeElement
    return place
  }
  addEventListener('keydown', follow, true)
  addEventListener('pointerdown', () => (written = sent = writtenSite = null), true)
}

/** Sites keep their keys, so it is told of these, and when another page has taken the place of the text. */
export function followWritingIn(id: string, isInText: boolean): void {
  if (isInText) writtenSite = { id, at: performance.now() }
  else if (writtenSite?.id === id) writtenSite = null
}

/**
 * Whether the keyboard is in a text that would be ended by what comes in front, and lose the next letters to it. Terminals
 * and files get theirs back.
 */
export function isInText(): boolean {
  const place = keyboardPlace()
  if (place && isEditableTarget(place) && !isInView(place)) return true
  if (!writtenSite || performance.now() > writtenSite.at + READS_AFTER_MS) return false
  return writtenSite.id === frontLeafId(shell.getState())
}

/** What stands beside the views or above them keeps its keys. */
export function isInView(place: EventTarget | null): place is Element {
  return place instanceof Element && place.matches('.terminal-native-input, .cm-content, .awaited-view')
}

/** One that goes now does so without its user's doing. */
export function isWrittenIn(field: EventTarget | null): boolean {
  return field !== null && field === written
}

/** Whether the user has just pressed Enter there. */
export function isSentFrom(field: EventTarget | null): boolean {
  return field !== null && field === sent
}

function follow({ key, target, ctrlKey, metaKey }: KeyboardEvent): void {
  const isCommand = ctrlKey || metaKey
  const isLineEnd = key === 'Enter' && target instanceof HTMLTextAreaElement && !isCommand
  if (key === 'Enter' && !isLineEnd) sent = target
  else if (target !== sent) sent = null
  const isText = isLineEnd || !(isCommand || ['Enter', 'Escape', 'Tab'].includes(key))
  written = isText && target !== sent && isField(target) ? target : null
}

function isField(target: EventTarget | null): target is Field {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
}
