import { expect, test } from 'vitest'
import { tree, written } from '../workbench/testing/tree-notation'
import { movePane } from './move-pane'

const moves: [root: string, paneId: string, target: string, side: string, result: string | undefined][] = [
  ['S(A|T(B/C))', 'A', 'node-C', 'after DOWN', 'T(B/N(C/A))'],
  ['S(A|T:0.3(B/C))', 'C', 'node-A', 'before RIGHT', 'S(N(C|A)|B)'],
  ['S(A|T(B/C))', 'B', 'S', 'before DOWN', 'N(B/S(A|C))'],
  // The target vanishes with the pane, so what is left of it is meant.
  ['S(A|T:0.3(B/C))', 'B', 'T', 'after RIGHT', 'S(A|N(C|B))'],
  ['S(A|B)', 'A', 'S', 'after DOWN', 'N(B/A)'],
  ['S(A|B)', 'A', 'node-A', 'after DOWN', undefined],
  ['A', 'A', 'node-A', 'after DOWN', undefined],
]

test.each(moves)('in %s, %s beside %s, %s', (root, paneId, targetNodeId, side, result) => {
  const before = side.startsWith('before')
  const axis = side.endsWith('DOWN') ? 'DOWN' : 'RIGHT'
  const moved = movePane(tree(root), paneId, { targetNodeId, axis, before, branchId: 'N' })
  expect(moved && written(moved)).toBe(result)
})
