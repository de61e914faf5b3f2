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
  return EditorView.decorations.compute(['doc'], ({ doc }) => changeReviewDecorations(doc, changes, comments))
}

function changeReviewDecorations(
  doc: Text,
  changes: readonly ReviewedChange[],
  comments: readonly ChangeReviewComment[],
): DecorationSet {
  const lines = new Set(
    changes.flatMap(({ startLine, endLine }) =>
      Array.from({ length: endLine - startLine + 1 }, (_, index) => startLine + index),
    ),
  )
  const spans = comments
    .flatMap(({ ranges }) => ranges)
    .map(range => offsetsOf(doc, range))
    .filter(({ from, to }) => from < to)
  return Decoration.set(
    [
      ...[...lines].map(line => changedLine.range(doc.line(line).from)),
      ...spans.map(({ from, to }) => commentedText.range(from, to)),
    ],
    true,
  )
}

function offsetsOf(doc: Text, { startLine, startColumn, endLine, endColumn }: CommentedRange) {
  return {
    from: doc.line(startLine).from + startColumn - 1,
    to: doc.line(endLine).from + endColumn - 1,
  }
}
