/*
 * Checks how a stored layout is brought in step with the service's session tabs, mostly through a
 * table of small trees written as text. Each case is reconciled twice, once for the expected
 * groups and once to show that the result no longer changes. The remaining tests cover a missing
 * layout, trees in the wire's form, the order of documents and malformed nodes.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { documentLeafId, type WorkbenchItem, type WorkbenchLayout } from './layout'
import { readWorkbenchLayout } from './read-layout'
import { reconcileWorkbench, type TabWithPanes } from './reconcile'
import { workbenchLeafIds } from './split-tree'
import { tree, writtenGroups } from './testing/tree-notation'

/**
 * In the trees, the letter before a bracket is the id of the split, a bar sets its parts side by
 * side, and a slash sets one below the other. The number after a colon is the ratio, 0.5 when left
 * out.
 */
interface Case {
  name: string
  /** The session tabs' trees when the layout was stored, and the groups that it has since. */
  before: { tabs: Record<string, string>; groups: Record<string, string> }
  /**
   * The service's trees now. A pane found only in the earlier trees has been closed or moved to no
   * tab, and one found only here is new.
   */
  tabs: Record<string, string>
  documents?: string[]
  /**
   * The expected groups by id; toEqual does not compare the order of the keys.
   */
  groups: Record<string, string>
}

/**
 * With two new panes, P is the only one the group shows, so both splits gather around it from the
 * inside out: P becomes R(M/P), then S(R(M/P)|N). With merged tabs, tab a had pane A before, which
 * makes ga its home; B and C leave gb, where only d remains, and come in with the split S.
 */
const cases: Case[] = [
  {
    name: 'a closed pane leaves its sibling in the place of their branch',
    before: { tabs: { t: 'S(A|R:0.3(B/C))' }, groups: { g: 'S(A|R:0.3(B/C))' } },
    tabs: { t: 'R:0.3(B/C)' },
    groups: { g: 'R:0.3(B/C)' },
  },
  {
    name: 'a new pane stands beside the pane that was split, and a document stays below that pane',
    before: { tabs: { t: 'P' }, groups: { g: 'V(P/d)' } },
    tabs: { t: 'S:0.4(P|N)' },
    documents: ['d'],
    groups: { g: 'V(S:0.4(P|N)/d)' },
  },
  {
    name: 'two new panes nest as on the service',
    before: { tabs: { t: 'P' }, groups: { g: 'P' } },
    tabs: { t: 'S(R(M/P)|N)' },
    groups: { g: 'S(R(M/P)|N)' },
  },
  {
    name: 'what the user arranged stays',
    before: { tabs: { t: 'S(A|B)' }, groups: { g: 'X:0.7(B/A)' } },
    tabs: { t: 'S(A|B)' },
    groups: { g: 'X:0.7(B/A)' },
  },
  {
    name: 'a ratio is taken over when the service changed it',
    before: { tabs: { t: 'S(A|R(B|C))' }, groups: { g: 'S:0.3(A|R(B|C))' } },
    tabs: { t: 'S(A|R:0.7(B|C))' },
    groups: { g: 'S:0.3(A|R:0.7(B|C))' },
  },
  {
    name: 'swapped panes take the new arrangement, and a document goes back below its pane',
    before: { tabs: { t: 'S(A|B)' }, groups: { g: 'S(V:0.6(A/d)|B)' } },
    tabs: { t: 'S(B|A)' },
    documents: ['d'],
    groups: { g: 'S(B|V:0.6(A/d))' },
  },
  {
    name: 'documents around several panes go back around the smallest part with these panes',
    before: {
      tabs: { t: 'S(R(A|B)|C)' },
      groups: { g: 'S(V(W(R(A|B)/d)/e)|C)' },
    },
    tabs: { t: 'S(C|R(B|A))' },
    documents: ['d', 'e'],
    groups: { g: 'S(C|V(W(R(B|A)/d)/e))' },
  },
  {
    name: 'a pane that got its own session tab leaves the group, and the document stays',
    before: { tabs: { a: 'S(A|B)' }, groups: { g: 'S(A|V(B/d))' } },
    tabs: { a: 'A', b: 'B' },
    documents: ['d'],
    groups: { g: 'S(A|d)', 'detached:B': 'B' },
  },
  {
    name: 'merged session tabs share one group',
    before: { tabs: { a: 'A', b: 'R(B|C)' }, groups: { gb: 'R(B|V(C/d))', ga: 'A' } },
    tabs: { a: 'S(A|R(B|C))' },
    documents: ['d'],
    groups: { gb: 'd', ga: 'S(A|R(B|C))' },
  },
  {
    name: 'a page or document that comes back does not take the id of the group it left',
    before: { tabs: {}, groups: { 'document:d': 'e' } },
    tabs: {},
    documents: ['e', 'd'],
    groups: { 'document:d': 'e', 'document:d#2': 'd' },
  },
]

for (const { name, before, tabs, documents = [], groups } of cases) {
  test(name, () => {
    const stored: WorkbenchLayout = {
      groups: Object.entries(before.groups).map(([id, text]) => ({ id, root: tree(text) })),
      items: [],
      serviceTrees: Object.fromEntries(Object.entries(before.tabs).map(([id, text]) => [id, tree(text)])),
    }
    // The bare path serves as the leaf id here, so that a document is a single letter in the
    // trees.
    const items = documents.map((path): WorkbenchItem => ({ kind: 'document', id: path, path }))
    const layout = reconcileWorkbench(stored, sessionTabs(tabs), items)
    expect(writtenGroups(layout)).toEqual(groups)
    // The new layout carries the current service trees, so a second pass finds no change to
    // follow.
    expect(JSON.stringify(reconcileWorkbench(layout, sessionTabs(tabs), items))).toBe(JSON.stringify(layout))
  })
}

test('without a stored layout every session tab, page and document gets a group', () => {
  // A tab whose root is still null gets no group and no service tree, but its pane D is already
  // listed among the items.
  const tabs = [...sessionTabs({ t: 'S(A|B)', u: 'C' }), { id: 'starting', panes: [{ id: 'D' }], root: null }]
  const layout = reconcileWorkbench(null, tabs, [
    { kind: 'browser', id: 'page' },
    { kind: 'document', id: documentLeafId('/a:b'), path: '/a:b' },
  ])
  expect(writtenGroups(layout)).toEqual({
    'session:t': 'S(A|B)',
    'session:u': 'C',
    'browser:page': 'page',
    'document:/a:b': 'document:/a:b',
  })
  expect(layout.items.map(item => item.id)).toEqual(['A', 'B', 'C', 'D', 'page', 'document:/a:b'])
  expect(Object.keys(layout.serviceTrees)).toEqual(['t', 'u'])
})

test('trees from the wire give the text of trees read from a stored layout', () => {
  const leaf = (id: string) => ({ paneId: id, branch: null, id: `node-${id}` })
  // Differs from the stored form only in its empty fields and the order of its keys, both of which
  // show in JSON text. Without rebuilding the tree, the texts would differ.
  const root = {
    branch: { second: leaf('B'), first: leaf('A'), ratio: 0.5, axis: 'RIGHT' },
    paneId: '',
    id: 'S',
  }
  const tabs = sessionTabs({ t: 'S(A|B)' })
  const fromWire = [{ ...tabs[0], root }] as unknown as TabWithPanes[]
  expect(JSON.stringify(reconcileWorkbench(null, fromWire, []))).toBe(
    JSON.stringify(reconcileWorkbench(null, tabs, [])),
  )
})

test('clients that opened their documents in another order agree on one text', () => {
  const [a, b] = ['a', 'b'].map((path): WorkbenchItem => ({ kind: 'document', id: path, path }))
  const stored = reconcileWorkbench(null, [], [a!, b!])
  // The stored places decide: a has 0 and b has 1, so the list b, a is sorted back to a, b.
  expect(JSON.stringify(reconcileWorkbench(stored, [], [b!, a!]))).toBe(JSON.stringify(stored))
})

test('whatever stands in place of a node, something is shown', () => {
  // Pane a belongs to the tab below and b to none; the other values cannot name a pane.
  const text = fc.constantFrom('a', 'b', '', 1, null)
  const { anyNode } = fc.letrec(tie => ({
    anyNode: fc.oneof(
      { depthSize: 'small' },
      text,
      fc.record({ id: text, paneId: text }, { requiredKeys: [] }),
      fc.record({ id: text, branch: fc.record({ first: tie('anyNode'), second: tie('anyNode') }) }),
    ),
  }))
  fc.assert(
    fc.property(anyNode, node => {
      // The same node stands in the stored group, in the earlier service tree and in the tab, so
      // each of these readers meets it.
      const stored = JSON.stringify({ groups: [{ id: 'g', root: node }], serviceTrees: { t: node } })
      const tab = { id: 't', panes: [{ id: 'a' }], root: node } as TabWithPanes
      const layout = reconcileWorkbench(
        readWorkbenchLayout(stored)!,
        [tab],
        [{ kind: 'browser', id: 'page' }],
      )
      // No generated tree can hold the page, so it needs a group of its own, which comes after
      // those of the session tabs.
      expect(layout.groups.at(-1)!.id).toBe('browser:page')
    }),
  )
})

/**
 * Takes the panes from the tree itself, so that a tab's list and its root agree.
 */
function sessionTabs(trees: Record<string, string>): TabWithPanes[] {
  return Object.entries(trees).map(([id, text]) => {
    const root = tree(text)
    return { id, root, panes: workbenchLeafIds(root).map(paneId => ({ id: paneId })) }
  })
}
