import { getChunks, mergeViewSiblings } from '@codemirror/merge'
import type { Text } from '@codemirror/state'
import { EditorView } from '@codemirror/view'

/** Lines that come or go above rarely move a place farther. */
const FARTHEST_LINES = 10_000
/** A line such as "}" stands in many places, but rarely with the same ones below it, unless one of those has changed. */
const KNOWN_LINES = [5, 1]

interface Place {
  line: number
  /** From there on, by the number of lines. */
  texts: string[]
}

/** Where somebody reads in a text that makes room for another view of it, or for a newer one. */
export interface ReaderPlace {
  /** What stands first in the pane, which may show a part of it. */
  first: Place
  /** Removed lines stand first, and `firstTop` is where their change begins. */
  isRemoved: boolean
  firstTop: number
  cursor: Place
}

export function readerPlaceIn(editor: EditorView): ReaderPlace {
  const { doc, selection } = editor.state
  const { top } = paneOf(editor).getBoundingClientRect()
  const block = editor.lineBlockAtHeight(top - editor.documentTop)
  // Unchanged lines may be folded, and others with them in a newer text.
  const isFolded = block.to > doc.lineAt(block.from).to && block.to < doc.length
  const from = isFolded ? block.to + 1 : block.from
  const placeAt = (position: number): Place => {
    const { number } = doc.lineAt(position)
    return { line: number, texts: KNOWN_LINES.map(lines => textFrom(doc, number, lines)) }
  }
  // The block of a line has room for those that were removed beside it.
  const isRemoved = !isFolded && Math.abs(topOf(editor, from, false) - top) > editor.defaultLineHeight
  return {
    first: placeAt(from),
    isRemoved,
    firstTop: topOf(editor, from, isRemoved) - top,
    cursor: placeAt(selection.main.head),
  }
}

export function returnReader(editor: EditorView, { first, isRemoved, firstTop, cursor }: ReaderPlace): void {
  const { doc } = editor.state
  const from = positionOf(first, doc)
  editor.dispatch({
    selection: { anchor: positionOf(cursor, doc) },
    effects: EditorView.scrollIntoView(from, { y: 'start' }),
  })
  const pane = paneOf(editor)
  // Measuring scrolls there first.
  const top = topOf(editor, from, isRemoved)
  pane.scrollTop += top - pane.getBoundingClientRect().top - firstTop
  // An editor that is new in the page may miss that it was scrolled, and stay blank.
  for (const side of Object.values(mergeViewSiblings(editor) ?? { editor })) side.requestMeasure()
}

function paneOf(editor: EditorView): Element {
  return editor.dom.closest('.cm-mergeView') ?? editor.scrollDOM
}

/** Of a line, or of the change that has removed some beside it. */
function topOf(editor: EditorView, from: number, isRemoved: boolean): number {
  const lineTop = editor.coordsAtPos(from)?.top
  if (!isRemoved && lineTop !== undefined) return lineTop
  const change = getChunks(editor.state)?.chunks.find(({ fromB, toB }) => fromB <= from && from <= toB)
  return editor.documentTop + editor.lineBlockAt(change?.fromB ?? from).top
}

/** Of the nearest lines with the same text. */
function positionOf({ line, texts }: Place, doc: Text): number {
  for (const [index, lines] of KNOWN_LINES.entries()) {
    for (let away = 0; away < FARTHEST_LINES; away++) {
      for (const near of [line - away, line + away]) {
        const isThere = near > 0 && near <= doc.lines && textFrom(doc, near, lines) === texts[index]
        if (isThere) return doc.line(near).from
      }
    }
  }
  return doc.line(Math.min(line, doc.lines)).from
}

function textFrom(doc: Text, line: number, lines: number): string {
  return doc.sliceString(doc.line(line).from, doc.line(Math.min(line + lines - 1, doc.lines)).to)
}
