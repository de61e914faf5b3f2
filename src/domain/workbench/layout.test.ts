/*
 * Checks how groups of split trees change when leaves or whole groups are moved, detached,
 * inserted or removed, and which stored groups are read back. Trees are written in a short
 * notation: an id before the brackets names a branch, a number after a colon is its ratio, | sets
 * children side by side and / one above the other. The tests for moving and detaching share one
 * layout, so they rely on it staying unchanged.
 */
import { expect, test } from 'vitest'
import type { SplitNode } from '../workspaces/snapshot'
import { detachWorkbenchLeaf, documentLeafId, documentPathFromLeafId, moveWorkbenchItem } from './layout'
import { readWorkbenchLayout } from './read-layout'
import { insertWorkbenchTree, mapWorkbenchTree, removeWorkbenchLeaf, workbenchLeafIds } from './split-tree'
import { tree, written, writtenGroups } from './testing/tree-notation'

const layout = {
  groups: [
    { id: 'g1', root: tree('S:0.3(A|T(B/C))') },
    { id: 'g2', root: tree('D') },
    { id: 'g3', root: tree('U(E|F)') },
  ],
  items: [],
  serviceTrees: {},
}

/**
 * Takes the parameters after the layout from the function itself, so the tables below follow its
 * signature.
 */
type Move = Parameters<typeof moveWorkbenchItem> extends [unknown, ...infer Rest] ? Rest : never

/**
 * A move names the source group, the target group, the node to land beside, the side, the id of
 * the new branch and the leaf; without a leaf the whole group moves. A branch that loses a child
 * gives way to the other: with C gone, T becomes B, and N(C|B) takes its place.
 */
const moves: [name: string, move: Move, expected: Record<string, string | undefined>][] = [
  ['a leaf beside its sibling', ['g1', 'g1', 'B', 'LEFT', 'N', 'C'], { g1: 'S:0.3(A|N(C|B))' }],
  ['a leaf beside its own branch', ['g1', 'g1', 'T', 'DOWN', 'N', 'B'], { g1: 'S:0.3(A|N(C/B))' }],
  ['a leaf into another group', ['g1', 'g2', 'D', 'UP', 'N', 'A'], { g1: 'T(B/C)', g2: 'N(A/D)' }],
  [
    'the last leaf of a group',
    ['g2', 'g1', 'A', 'RIGHT', 'N', 'D'],
    { g1: 'S:0.3(N(A|D)|T(B/C))', g2: undefined },
  ],
  ['a whole group', ['g3', 'g1', 'S', 'RIGHT', 'N'], { g1: 'N(S:0.3(A|T(B/C))|U(E|F))', g3: undefined }],
]

for (const [name, move, expected] of moves) {
  test(`moves ${name}`, () => {
    const moved = writtenGroups(moveWorkbenchItem(layout, ...move))
    // The way through JSON drops the keys set to undefined, so a group that should be gone is
    // missing from the expected record.
    expect(moved).toEqual(JSON.parse(JSON.stringify({ ...writtenGroups(layout), ...expected })))
  })
}

const refusedMoves: [name: string, move: Move][] = [
  ['a group into itself', ['g1', 'g1', 'A', 'RIGHT', 'N']],
  ['a leaf beside itself', ['g1', 'g1', 'A', 'RIGHT', 'N', 'A']],
  ['a leaf beside its own node', ['g1', 'g1', 'node-A', 'RIGHT', 'N', 'A']],
  ['a leaf to where it stands', ['g1', 'g1', 'T', 'LEFT', 'N', 'A']],
  ['a leaf that the source lacks', ['g1', 'g2', 'D', 'RIGHT', 'N', 'E']],
  ['beside an unknown node', ['g1', 'g2', 'A', 'RIGHT', 'N', 'B']],
  ['into an unknown group', ['g1', 'g9', 'D', 'RIGHT', 'N', 'B']],
]

for (const [name, move] of refusedMoves) {
  // A refused move returns the very layout it was given, not an equal copy, so a caller can tell
  // by identity that nothing changed.
  test(`refuses to move ${name}`, () => expect(moveWorkbenchItem(layout, ...move)).toBe(layout))
}

test('detaches a leaf, at the end or beside a group', () => {
  const order = (position?: { targetGroupId: string; before: boolean }) =>
    detachWorkbenchLeaf(layout, 'B', 'new', position).groups.map(
      group => `${group.id} ${written(group.root)}`,
    )
  expect(order()).toEqual(['g1 S:0.3(A|C)', 'g2 D', 'g3 U(E|F)', 'new B'])
  // With before false the new group stands right after g1, at index 1, and not at the end.
  expect(order({ targetGroupId: 'g1', before: false })[1]).toBe('new B')
  expect(order({ targetGroupId: 'g1', before: true })[0]).toBe('new B')

  // D is alone in its group, so detaching it changes nothing.
  expect(detachWorkbenchLeaf(layout, 'D', 'new')).toBe(layout)
  expect(detachWorkbenchLeaf(layout, 'Z', 'new')).toBe(layout)
  expect(detachWorkbenchLeaf(layout, 'B', 'new', { targetGroupId: 'g9', before: true })).toBe(layout)
})

test('inserts on every side, with the ratio as the share of the first', () => {
  const sides = (['LEFT', 'RIGHT', 'UP', 'DOWN'] as const).map(side =>
    written(insertWorkbenchTree(tree('S(A|B)'), 'A', tree('N'), side, 'X', 0.3)),
  )
  // LEFT and UP put the new tree first, RIGHT and DOWN second; 0.3 belongs to the first child
  // either way, whether that is the new tree or the old leaf.
  expect(sides).toEqual(['S(X:0.3(N|A)|B)', 'S(X:0.3(A|N)|B)', 'S(X:0.3(N/A)|B)', 'S(X:0.3(A/N)|B)'])
})

test('a node without both children is passed over', () => {
  const half = { id: 'S', paneId: '', branch: { axis: 'RIGHT', ratio: 0.5, first: tree('A'), second: null } }
  // The cast is needed because the type does not allow a missing child.
  const node = half as unknown as SplitNode
  expect(workbenchLeafIds(node)).toEqual(['A'])
  expect(insertWorkbenchTree(node, 'A', tree('B'), 'LEFT', 'X')).toBe(node)
  expect(mapWorkbenchTree(node, child => child)).toBe(node)
  // Removal gives null for such a node even though B is not in it.
  expect(removeWorkbenchLeaf(node, 'B')).toBeNull()
})

test('a document keeps its path character for character', () => {
  // The %20 must not be decoded, nor the path cut at its colon.
  expect(documentPathFromLeafId(documentLeafId('/tmp/a%20b:c'))).toBe('/tmp/a%20b:c')
})

test('a stored group of more views than a window has room for is left out', () => {
  // Nests to the left: three leaves become S(S(0|1)|2).
  const row = (length: number) =>
    Array.from({ length }, (_, index) => `${index}`).reduce((others, leaf) => `S(${others}|${leaf})`)
  const groups = [100, 101].map(length => ({ id: `of ${length}`, root: tree(row(length)) }))
  const layout = readWorkbenchLayout(JSON.stringify({ groups }))
  // 100 views are still accepted and 101 are not; the group that is too large goes alone, and the
  // rest of the layout stays.
  expect(layout?.groups.map(({ id }) => id)).toEqual(['of 100'])
})
