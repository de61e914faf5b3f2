import { ViewPlugin } from '@codemirror/view'
import { UNSEEN } from '../../../../domain/prompts/quoted'
import { signForGap, WORD_GAP } from '../../../kit/editor/close-word-gaps'

const HIDDEN = new RegExp(`${WORD_GAP.source}|(?:[\\0-\\x08\\x0b-\\x1f]|${UNSEEN.source})+`, 'gu')
/** Of each text within a line. A removed line is drawn whole, and thousands of elements would hold up the window. */
const MOST_MARKS = 20

/** The unified layout draws removed lines without the editor's signs for what hides in them, or turns their order. */
export const markRemovedText = ViewPlugin.define(({ contentDOM }) => {
  const drawing = new MutationObserver(changes => {
    for (const added of changes.flatMap(({ addedNodes }) => [...addedNodes]))
      if (added instanceof Element) added.querySelectorAll('.cm-deletedLine').forEach(markLine)
  })
  drawing.observe(contentDOM, { childList: true, subtree: true })
  return { destroy: () => drawing.disconnect() }
})

function markLine(line: Element): void {
  // One that comes back into sight has its signs already.
  if (line.querySelector('.cm-specialChar') || line.textContent.search(HIDDEN) === -1) return
  // Chromium keeps the order in which it has drawn a text once.
  const marked = line.cloneNode(true)
  const walker = document.createTreeWalker(marked, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  texts.forEach(markText)
  line.replaceWith(marked)
}

/** The characters stay in the text for whoever copies it, unless they are too many. */
function markText(text: Text): void {
  const found = [...text.data.matchAll(HIDDEN)]
  if (found.length > MOST_MARKS) text.data = text.data.replace(HIDDEN, signsFor)
  else for (const { 0: characters, index } of found.reverse()) markCharacters(text, characters, index)
}

function markCharacters(text: Text, characters: string, index: number): void {
  const hidden = text.splitText(index)
  hidden.splitText(characters.length)
  const mark = document.createElement('span')
  mark.className = 'cm-specialChar'
  mark.dataset.signs = signsFor(characters)
  hidden.replaceWith(mark)
  mark.append(hidden)
}

function signsFor(characters: string): string {
  if (characters.search(WORD_GAP) === 0) return signForGap(characters)
  const controlPictures = 0x2400
  return Array.from(characters, character =>
    character < ' ' ? String.fromCharCode(controlPictures + character.charCodeAt(0)) : '•',
  ).join('')
}
