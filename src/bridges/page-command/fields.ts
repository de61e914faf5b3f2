import type { PageCommand } from '../../domain/browser-automation/page-command'
import { UNFILLABLE } from '../../domain/browser-automation/page-observation'
import { escapeMarkup } from '../../domain/escape-markup'
import { announceChange } from '../announce-change'
import { reference, resolve } from './document-state'
import {
  composedContains,
  drawsItsText,
  focusedElement,
  isDisabled,
  isEditingHost,
  isField,
  isFormField,
  isRendered,
  isSensitive,
  labelled,
} from './element-tests'
import { withSingleSpaces } from './element-text'
import { bringForUse, centreOf, type PagePoint, usableElement } from './press-target'
import { requireNoPress } from './user-press'

const TYPED_INTO = 'text search email url tel number'.split(' ')
/** Chromium takes no inserted text for these, and a value only in this form. */
const PICKED: Record<string, string> = {
  date: '2030-01-31',
  'datetime-local': '2030-01-31T09:30',
  month: '2030-01',
  time: '09:30',
  week: '2030-W05',
}

/** Chromium lays out the whole field anew for each line that is inserted. */
const MOST_LINES = 100

const CANNOT_BE_FILLED = 'This field cannot be filled.'

type TextField = HTMLInputElement | HTMLTextAreaElement

/**
 * Prepared, it tells where the field is. Else it puts the text into the field, or selects what an editor holds, which
 * has to hear the new text. One that draws its text itself selects by keys alone.
 */
export function fill({ ref, prepare, text }: PageCommand): (PagePoint & { multiline: boolean }) | object {
  requireNoPress()
  const field = fieldOf(usableElement(ref))
  requireFillable(field)
  bringForUse(field)
  // A form that is drawn anew for what the field before held would take the text back.
  ;(field as HTMLElement).focus({ preventScroll: true })
  if (prepare) return { ...centreOf(field), multiline: field.localName !== 'input' }
  const focused = focusedElement(false)
  if (!focused || !(composedContains(field, focused) || composedContains(focused, field))) {
    throw new Error('The field did not accept focus. Inspect the page again.')
  }
  const form = field instanceof HTMLInputElement && PICKED[field.type]
  if (form) {
    setValue(field, String(text), form)
    return { done: true }
  }
  if (drawsItsText(field)) return { done: false, selected: false }
  if (!isTextField(field)) {
    getSelection()?.selectAllChildren(field)
    return { done: false, selected: true }
  }
  field.select()
  if (text === '') document.execCommand('delete')
  else insertText(field, String(text))
  // A number field drops letters without a word.
  if (text !== '' && field.value === '') throw new Error(CANNOT_BE_FILLED)
  return { done: true }
}

/** Puts text where the caret of a focused field is. An editor has to hear it typed. */
export function insert({ ref, text }: PageCommand): { done: boolean } {
  requireNoPress()
  const field = resolve(ref)
  if (!isTextField(field) || drawsItsText(field)) return { done: false }
  insertText(field, String(text))
  return { done: true }
}

/** Lets an editor put in a text as if it had been pasted. Where none listens, only a long one is put in. */
export function paste({ ref, text }: PageCommand): { taken: boolean } {
  requireNoPress()
  const editor = fieldOf(resolve(ref))
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', String(text))
  const event = { bubbles: true, cancelable: true, composed: true, clipboardData }
  const place = getSelection()?.focusNode
  if (!editor.dispatchEvent(new ClipboardEvent('paste', event))) return { taken: true }
  // Some editors have it pasted into a place of their own, and take it from there.
  const isAwaited = getSelection()?.focusNode !== place
  if (!(isAwaited || isLong(String(text))) || !isField(editor)) return { taken: false }
  if (isTextField(editor)) insertText(editor, String(text))
  // Chromium breaks a text into its lines one by one, and each takes longer than the one before.
  else document.execCommand('insertHTML', false, markupOf(String(text), editor))
  return { taken: true }
}

function markupOf(text: string, editor: Element): string {
  const keepsSpaces = /^(pre|pre-wrap|break-spaces)$/.test(getComputedStyle(editor).whiteSpace)
  const shown = keepsSpaces ? text : text.replace(/ (?= |$)|^ /gm, '\u00a0')
  return escapeMarkup(shown).replaceAll('\n', '<br>')
}

/** The site hears of it as if it had been typed, while the user's keyboard is elsewhere. */
function insertText(field: TextField, text: string): void {
  document.execCommand('insertText', false, isLong(text) ? endOf(field, text) : text)
}

function isLong(text: string): boolean {
  return text.split('\n').length > MOST_LINES
}

/** All goes in at once but the last letter. The user cannot undo that. */
function endOf(field: TextField, text: string): string {
  const { selectionStart, selectionEnd, value, maxLength } = field
  const [start, end] = [selectionStart ?? value.length, selectionEnd ?? value.length]
  const room = maxLength < 0 ? text.length : Math.max(maxLength - value.length + end - start, 0)
  const fitting = text.slice(0, room)
  const [last = ''] = /.$/su.exec(fitting) ?? []
  field.setRangeText(fitting.slice(0, fitting.length - last.length), start, end, 'end')
  return last
}

/** Editors show spaces and line breaks in ways of their own, and only a part of a long text. */
export function holdsText(named: Element | undefined, text: unknown): boolean {
  const field = named && fieldOf(named)
  if (!field || drawsItsText(field)) return true
  const given = String(text).replace(/\r\n?/g, '\n')
  if (isTextField(field)) return field.value === given
  const held = withoutSpaces(editedText(field))
  return held === '' ? given.trim() === '' : withoutSpaces(given).includes(held)
}

function withoutSpaces(text: string): string {
  return withSingleSpaces(text).replaceAll(' ', '')
}

/** Leaves out what an editor shows there itself, such as a hint. */
function editedText(editor: Element): string {
  const texts = document.createTreeWalker(editor, NodeFilter.SHOW_TEXT, node =>
    node.parentElement && isField(node.parentElement) ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_REJECT,
  )
  let text = ''
  while (texts.nextNode()) text += texts.currentNode.textContent
  return text
}

function fieldOf(named: Element): Element {
  const element = labelled(named)
  if (element !== named || isTextField(element) || isEditingHost(element)) return element
  const inner = element.querySelector(
    'input:not([type=hidden]), textarea, [contenteditable]:not([contenteditable=false])',
  )
  return inner ?? element
}

function requireFillable(field: Element): void {
  if (isSensitive(field)) {
    throw new Error(
      'Enter passwords, verification codes and card details using the browser password manager or user input.',
    )
  }
  if (!isTextField(field)) {
    if (!drawsItsText(field) && (!isField(field) || isFormField(field))) {
      throw new Error('Choose an input, textarea or editable text area.')
    }
    return
  }
  if (field.readOnly || isDisabled(field) || UNFILLABLE.includes(field.type)) {
    throw new Error(CANNOT_BE_FILLED)
  }
}

function isTextField(element: Element): element is TextField {
  return ['input', 'textarea'].includes(element.localName) && element instanceof HTMLElement
}

function setValue(field: HTMLInputElement, value: string, form: string): void {
  const earlier = field.value
  field.value = value
  if (value !== '' && field.value === '') {
    field.value = earlier
    throw new Error(`This field takes only what is written as ${form}.`)
  }
  announceChange(field)
}

/** The field that takes what is typed, or the frame that has the keyboard. */
export function typeTarget({
  frame = false,
}: PageCommand): { ref: string; multiline: boolean } | { frame: string } {
  const focused = focusedElement(frame)
  if (focused?.localName === 'iframe') return { frame: reference(focused) }
  const isTaken =
    focused &&
    (drawsItsText(focused) ||
      (!isSensitive(focused) &&
        isRendered(focused) &&
        !isDisabled(focused) &&
        !focused.hasAttribute('readonly') &&
        (focused instanceof HTMLInputElement
          ? TYPED_INTO.includes(focused.type)
          : focused.localName === 'textarea' || (isField(focused) && !isFormField(focused)))))
  if (!isTaken) throw new Error('Focus an editable field first (click or fill it).')
  return { ref: reference(focused), multiline: focused.localName !== 'input' }
}
