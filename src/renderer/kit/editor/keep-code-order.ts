import { syntaxTree } from '@codemirror/language'
import type { Range } from '@codemirror/state'
import { Decoration, type DecorationSet, Direction, EditorView } from '@codemirror/view'
import { highlightTree, tagHighlighter, tags } from '@lezer/highlight'

/**
 * Letters that are written from right to left. They turn around whatever stands between two of them and is no letter.
 * Of the rare ones it has the first half.
 */
const TURNING = /[\u0590-\u08ff\ud802\ud803\ud83a\ud83b\ufb1d-\ufdff\ufe70-\ufefc]/

/** Prose is none of these. */
const PARTS_OF_CODE = tagHighlighter([
  { tag: tags.comment, class: 'comment' },
  { tag: tags.literal, class: 'literal' },
  { tag: tags.name, class: 'name' },
])

const isolated = Decoration.mark({ class: 'cm-iso', bidiIsolate: Direction.LTR })

/**
 * Code reads in the order in which it runs. The editor's own `bidiIsolates` knows half of the languages, and draws a
 * comment that begins with such a letter from right to left, as if what it says came before it and ran.
 */
export const keepCodeOrder = [
  EditorView.outerDecorations.of(isolatedParts),
  EditorView.bidiIsolatedRanges.of(isolatedParts),
]

function isolatedParts({ state, visibleRanges }: EditorView): DecorationSet {
  const parts: Range<Decoration>[] = []
  const isTurning = (from: number, to: number) => TURNING.test(state.sliceDoc(from, to))
  const isolate = (from: number, to: number) => {
    if (isTurning(from, to)) parts.push(isolated.range(from, to))
  }
  for (const { from, to } of visibleRanges)
    if (isTurning(from, to)) highlightTree(syntaxTree(state), PARTS_OF_CODE, isolate, from, to)
  return Decoration.set(parts)
}
