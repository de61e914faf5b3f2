/*
 * Checks that many overlapping changes over a long text yield one mark for each changed line in
 * view, in the order of the text.
 */
import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { changeReviewDecorations } from './change-review-decorations'

test('the changed lines on the screen are marked at once, however many there are elsewhere', () => {
  const state = EditorState.create({ doc: 'a\n'.repeat(100_000) })
  const change = (startLine: number, endLine: number) => ({ startLine, endLine, summary: '' })
  const changes = [...Array(5000).fill(change(6, 100_000)), change(2, 3), change(3, 3)]
  const marks = changeReviewDecorations({ state, visibleRanges: [{ from: 0, to: 12 }] }, changes, [])
  const lines: number[] = []
  marks.between(0, state.doc.length, from => void lines.push(state.doc.lineAt(from).number))
  expect(lines).toEqual([2, 3, 6, 7])
})
