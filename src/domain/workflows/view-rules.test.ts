/*
 * Pins how a workflow graph is laid out in columns and rows and how two texts are compared line by
 * line. Small helpers turn short literals into calls, and diff results into one string.
 */
import { expect, test } from 'vitest'
import { layoutWorkflowGraph } from './graph-layout'
import { diffLines } from './line-diff'

const graph = (needs: Record<string, string[]>) =>
  layoutWorkflowGraph(Object.entries(needs).map(([id, needs]) => ({ id, needs })))

test('nodes stand behind all that they need', () => {
  // The need "gone" names no node, so it yields no edge, and the double need of d for c yields
  // one. Column 2 for d is one past c, its furthest need, not one past a.
  expect(graph({ c: ['a', 'b', 'gone'], a: [], b: [], d: ['c', 'a', 'c'] })).toEqual({
    nodes: [
      { id: 'c', column: 1, row: 0 },
      { id: 'a', column: 0, row: 0 },
      { id: 'b', column: 0, row: 1 },
      { id: 'd', column: 2, row: 0 },
    ],
    columns: 3,
    rows: 2,
    edges: [
      { from: 'a', to: 'c' },
      { from: 'b', to: 'c' },
      { from: 'c', to: 'd' },
      { from: 'a', to: 'd' },
    ],
  })
  expect(graph({ a: ['b'], b: ['a'] }).nodes.map(({ column }) => column)).toEqual([2, 1])
  expect(graph({})).toEqual({ nodes: [], columns: 0, rows: 0, edges: [] })
})

const MARKS = { same: ' ', removed: '-', added: '+' }
const diff = (before: string, after: string) =>
  diffLines(before, after)
    .map(({ kind, text }) => MARKS[kind] + text)
    .join('|')

// An empty text counts as one empty line, hence the bare "-" in the second row.
test.each([
  ['a\nb\nc', 'a\nx\nc', ' a|-b|+x| c'],
  ['', 'a\nb', '-|+a|+b'],
  ['a\nb\na\nc', 'a\nc\na\nb', ' a|-b|-a| c|+a|+b'],
  ['a', 'a\na', ' a|+a'],
])('%j becomes %j by %s', (before, after, expected) => expect(diff(before, after)).toBe(expected))

test('two long texts are compared at once', () => {
  const long = (mark: string) => Array.from({ length: 30_000 }, (_, line) => `${mark}${line}`).join('\n')
  const lines = diffLines(`first\n${long('a')}\nlast`, `first\n${long('b')}\nlast`)
  // The 2 shared lines, 30,000 removed and 30,000 added ones; the removed fill indexes 1 to
  // 30,000, so 30,001 is the first added.
  expect(lines.length).toBe(60_002)
  expect([lines[0], lines[1], lines[30_001]].map(line => line?.kind)).toEqual(['same', 'removed', 'added'])
})
