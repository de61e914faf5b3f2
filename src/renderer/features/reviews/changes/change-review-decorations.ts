/*
 * Turns changes and comments into CodeMirror decorations: whole-line marks for changed lines, and
 * text marks for commented ranges. Both kinds are gathered into one set, built anew from the
 * document and the visible ranges on each call, so nothing is kept between calls.
 */
import type { Extension, Text } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { ChangeReviewComment, CommentedRange } from '../../../../domain/reviews/change-review'
import type { ReviewedChange } from '../../../../domain/service/service-event'

const changedLine = Decoration.line({ class: 'cm-change-review-line' })
const commentedText = Decoration.mark({ class: 'cm-change-review-comment' })

/** Marks the changed lines of a file, and what its comments are about. */
export function changeReviewMarks(
  changes: readonly ReviewedChange[],
  comments: readonly ChangeReviewComment[],
): Extension {
  // Given as a function, so that the marks follow the view as it scrolls; CodeMirror allows such
  // decorations no change to the vertical layout.
  return EditorView.decorations.of(view => changeReviewDecorations(view, changes, comments))
}

/** Looks only at the lines on the screen: thousands of changes can each name millions of them. */
export function changeReviewDecorations(
  { state: { doc }, visibleRanges }: Pick<EditorView, 'state' | 'visibleRanges'>,
  changes: readonly ReviewedChange[],
  comments: readonly ChangeReviewComment[],
): DecorationSet {
  const isChanged = (line: number) =>
    changes.some(({ startLine, endLine }) => startLine <= line && line <= endLine)
  // Both ends count: with two-character lines, a range from 0 to 12 gives 1 to 7. Ranges that
  // share a line name it twice, hence the Set below.
  const lines = visibleRanges.flatMap(({ from, to }) => {
    const first = doc.lineAt(from).number
    return Array.from({ length: doc.lineAt(to).number - first + 1 }, (_, index) => first + index)
  })
  // Empty or reversed spans are left out, since CodeMirror refuses an empty mark.
  const spans = comments
    .flatMap(({ ranges }) => ranges)
    .map(range => offsetsOf(doc, range))
    .filter(({ from, to }) => from < to)
  return Decoration.set(
    [
      ...[...new Set(lines)].filter(isChanged).map(line => changedLine.range(doc.line(line).from)),
      ...spans.map(({ from, to }) => commentedText.range(from, to)),
    ],
    true,
  )
}

/**
 * Lines and columns count from 1: column 3 of a line starting at offset 10 is offset 12. A line
 * outside the text makes doc.line throw.
 */
function offsetsOf(doc: Text, { startLine, startColumn, endLine, endColumn }: CommentedRange) {
  return {
    from: doc.line(startLine).from + startColumn - 1,
    to: doc.line(endLine).from + endColumn - 1,
  }
}
