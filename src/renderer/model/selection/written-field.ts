import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { shell } from '../state/shell-store'
import { frontLeafId } from './front-view'

type Field = HTMLInputElement | HTMLTextAreaElement

/** Where the user is in the middle of a text, until another key or a press ends that. */
let written: Field | null = null
/** Whoever has pressed Enter there waits for what comes of it, and types on for that. */
let sent: EventTarget | null = null
/** The field in which Enter was the last key. */
let finished: EventTarget | null = null
/** The site in whose text the user is. */
let writtenSiteId: string | null = null
/** Nobody writes in a page without a window. */
let keyboardPlace = (): Element | null => null

export function followWriting(): void {
  keyboardPlace = () => document.activeElement
  addEventListener('keydown', follow, true)
  addEventListener('pointerdown', () => (written = sent = finished = writtenSiteId = null), true)
}

/** Sites keep their keys, so it is told of these. */
export function followWritingIn(siteId: string, isInText: boolean): void {
  writtenSiteId = isInText ? siteId : null
}

/**
 * Whether the keyboard is in a text that would be ended by what comes in front, and lose the next letters to it. Terminals
 * and files get theirs back.
 */
export function isInText(): boolean {
  const place = keyboardPlace()
  if (place && isEditableTarget(place) && !isInView(place)) return place !== finished
  return writtenSiteId !== null && writtenSiteId === frontLeafId(shell.getState())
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
  finished = key === 'Enter' && !isLineEnd ? target : null
  if (finished) sent = target
  else if (target !== sent) sent = null
  const isText = isLineEnd || !(isCommand || ['Enter', 'Escape', 'Tab'].includes(key))
  written = isText && target !== sent && isField(target) ? target : null
}

function isField(target: EventTarget | null): target is Field {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
}
