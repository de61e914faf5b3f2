/*
 * Plays random sequences of edits against a small model of the service and of one window's layout,
 * and checks the layout after each edit. Some edits change the service's tabs or the open
 * documents, others only the layout, so the two drift apart until the layout is reconciled. The
 * checks after that are stricter: both sides must show the same views, and reading and reconciling
 * the stored text again must change nothing.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { SplitNode } from '../workspaces/snapshot'
import { detachWorkbenchLeaf, moveWorkbenchItem, type WorkbenchItem, type WorkbenchLayout } from './layout'
import { readWorkbenchLayout } from './read-layout'
import { reconcileWorkbench } from './reconcile'
import {
  insertWorkbenchTree,
  mapWorkbenchTree,
  removeWorkbenchLeaf,
  type WorkbenchPlacement,
  workbenchLeafIds,
} from './split-tree'

const edits = {
  splitPane(_: State, { pane, tab, id, side }: Chosen) {
    tab.root = insertWorkbenchTree(tab.root, pane, { id: `n${id}`, paneId: `p${id}` }, side, `s${id}`)
  },
  closePane(state: State, { pane, tab }: Chosen) {
    takeOut(state, tab, pane)
  },
  movePane(_: State, { pane, tab, other, id, side }: Chosen) {
    // Taking the pane out first means that the target is picked from what remains, so the pane
    // cannot land beside itself. A lone pane leaves nothing, and the edit is skipped.
    const rest = removeWorkbenchLeaf(tab.root, pane)
    if (!rest) return
    const target = pick(nodes(rest), other)!.id
    tab.root = insertWorkbenchTree(rest, target, leafOf(tab.root, pane), side, `s${id}`)
  },
  detachPane(state: State, { pane, tab, id }: Chosen) {
    // Read before takeOut, which replaces the root by one without this leaf.
    const root = leafOf(tab.root, pane)
    takeOut(state, tab, pane)
    state.tabs.push({ id: `t${id}`, root })
  },
  mergeTabs(state: State, { tab, other, id, side }: Chosen) {
    const target = pick(state.tabs, other)!
    if (target === tab) return
    const node = pick(nodes(target.root), other)!.id
    target.root = insertWorkbenchTree(target.root, node, tab.root, side, `s${id}`)
    state.tabs = state.tabs.filter(kept => kept !== tab)
  },
  resizeOnService(_: State, { tab, other }: Chosen) {
    tab.root = withRatio(tab.root, other)
  },
  openOrCloseDocument(state: State, { other }: Chosen) {
    // Only five paths exist, so that documents also close and come back: 7 and 12 both toggle d2.
    const path = `d${other % 5}`
    const open = state.items.filter(item => item.id !== path)
    state.items = open.length < state.items.length ? open : [...open, { kind: 'document', id: path, path }]
  },
  moveLeaf(state: State, { group, leaf, otherGroup, other, side, id }: Chosen) {
    // The target may lie in the leaf's own group or be the leaf itself; the latter move must leave
    // the layout as it is.
    const target = pick(nodes(otherGroup.root), other)!.id
    state.layout = moveWorkbenchItem(state.layout, group.id, otherGroup.id, target, side, `u${id}`, leaf)
  },
  moveGroup(state: State, { group, otherGroup, other, side, id }: Chosen) {
    const target = pick(nodes(otherGroup.root), other)!.id
    state.layout = moveWorkbenchItem(state.layout, group.id, otherGroup.id, target, side, `u${id}`)
  },
  detachLeaf(state: State, { leaf, otherGroup, id, side }: Chosen) {
    // The sides stand for places in the list of groups: LEFT is before otherGroup, RIGHT and DOWN
    // are after it, and UP gives no position, which means the end.
    const position = { targetGroupId: otherGroup.id, before: side === 'LEFT' }
    state.layout = detachWorkbenchLeaf(state.layout, leaf, `g${id}`, side === 'UP' ? undefined : position)
  },
  resizeInLayout(state: State, { group, other }: Chosen) {
    const groups = state.layout.groups.map(kept =>
      kept === group ? { id: kept.id, root: withRatio(kept.root, other) } : kept,
    )
    state.layout = { ...state.layout, groups }
  },
}

/** The service's session tabs and the open documents, with the layout that one window keeps of them. */
interface State {
  tabs: { id: string; root: SplitNode }[]
  items: WorkbenchItem[]
  layout: WorkbenchLayout
}

/** What one edit is done to. */
interface Chosen {
  id: number
  side: WorkbenchPlacement
  other: number
  tab: State['tabs'][number]
  pane: string
  group: WorkbenchLayout['groups'][number]
  otherGroup: WorkbenchLayout['groups'][number]
  leaf: string
}

/**
 * The numbers become tabs, groups and leaves only while the sequence runs, because what there is
 * to choose from depends on the edits before. Any number fits any list, so a sequence that
 * fast-check shortens after a failure can still be played.
 */
const anyEdit = fc.record({
  edit: fc.constantFrom(...(Object.keys(edits) as (keyof typeof edits)[])),
  side: fc.constantFrom<WorkbenchPlacement>('LEFT', 'RIGHT', 'UP', 'DOWN'),
  numbers: fc.tuple(fc.nat(99), fc.nat(99), fc.nat(99)),
  /** Several edits can arrive with one snapshot. */
  reconciled: fc.boolean(),
})

test('10,000 random edits by the service and the user lose, double and part no view', () => {
  let id = 0
  fc.assert(
    fc.property(fc.array(anyEdit, { maxLength: 100, size: 'max' }), sequence => {
      const state: State = { tabs: [], items: [], layout: { groups: [], items: [], serviceTrees: {} } }
      for (const { edit, side, numbers, reconciled } of sequence) {
        // New panes, nodes, tabs and groups take their ids from this number, so it rises with each
        // step and is not reset between runs.
        id++
        const [first, second, other] = numbers
        // Every edit is handed a tab, and closing the last pane leaves none.
        if (state.tabs.length === 0) {
          state.tabs.push({ id: `t${id}`, root: { id: `m${id}`, paneId: `q${id}` } })
        }
        // A group is picked below even for edits of the service. With at least one tab,
        // reconciling yields one.
        if (state.layout.groups.length === 0) reconcile(state)
        const tab = pick(state.tabs, first)!
        const group = pick(state.layout.groups, first)!
        edits[edit](state, {
          id,
          side,
          other,
          tab,
          pane: pick(workbenchLeafIds(tab.root), second)!,
          group,
          otherGroup: pick(state.layout.groups, other)!,
          leaf: pick(workbenchLeafIds(group.root), second)!,
        })
        // This must hold even while the layout lags behind the service.
        expectWellFormed(state.layout)
        // Otherwise the changes pile up, and a later move may concern a pane that the service has
        // already closed.
        if (reconciled) {
          reconcile(state)
          expectInStep(state)
        }
      }
    }),
    { numRuns: 250 },
  )
}, 60_000)

function reconcile(state: State): void {
  state.layout = reconcileWorkbench(state.layout, tabsOf(state), state.items)
}

function expectWellFormed({ groups }: WorkbenchLayout): void {
  const leafIds = groups.flatMap(group => workbenchLeafIds(group.root))
  const nodeIds = groups.flatMap(group => nodes(group.root).map(node => node.id))
  const groupIds = groups.map(group => group.id)
  expect([leafIds, nodeIds, groupIds].flatMap(duplicates).join()).toBe('')
}

function expectInStep(state: State): void {
  expectWellFormed(state.layout)
  const trees = state.layout.groups.map(group => workbenchLeafIds(group.root))
  const panes = state.tabs.map(tab => workbenchLeafIds(tab.root))
  const open = [...panes.flat(), ...state.items.map(item => item.id)]
  expect(trees.flat().sort().join()).toBe(open.sort().join())

  // For each tab, the groups in which its panes stand. One entry per tab means that no tab is
  // spread over several groups; no repeated entry means that no two tabs share one.
  const homeOf = new Map(trees.flatMap((leafIds, home) => leafIds.map(id => [id, home])))
  const homes = panes.map(ids => [...new Set(ids.map(id => homeOf.get(id)))])
  expect(homes.every(groups => groups.length === 1)).toBe(true)
  expect(duplicates(homes.flat()).join()).toBe('')

  // Another client that reads this text and has the same snapshot must arrive at the same text, or
  // the two would keep replacing each other's layout.
  const text = JSON.stringify(state.layout)
  const again = reconcileWorkbench(readWorkbenchLayout(text)!, tabsOf(state), state.items)
  expect(JSON.stringify(again) === text).toBe(true)
}

function duplicates<Value>(values: readonly Value[]): Value[] {
  return new Set(values).size === values.length
    ? []
    : values.filter((value, i) => values.indexOf(value) !== i)
}

function tabsOf({ tabs }: State) {
  return tabs.map(tab => ({ ...tab, panes: workbenchLeafIds(tab.root).map(id => ({ id })) }))
}

function takeOut(state: State, tab: State['tabs'][number], pane: string): void {
  const rest = removeWorkbenchLeaf(tab.root, pane)
  if (rest) tab.root = rest
  else state.tabs = state.tabs.filter(kept => kept !== tab)
}

function leafOf(root: SplitNode, pane: string): SplitNode {
  return nodes(root).find(node => node.paneId === pane)!
}

function nodes(root: SplitNode): SplitNode[] {
  const found: SplitNode[] = []
  mapWorkbenchTree(root, node => {
    found.push(node)
    return node
  })
  return found
}

/**
 * Ratios run from 0.1 to 0.8, as 13 gives 5 / 10 + 0.1 = 0.6, and so stay within the range that
 * readWorkbenchLayout keeps. A tree without a branch has nothing to choose and keeps its shape.
 */
function withRatio(root: SplitNode, number: number): SplitNode {
  const branches = nodes(root).filter(node => node.branch)
  const chosen = pick(branches, number)
  return mapWorkbenchTree(root, node =>
    node.branch && node.id === chosen?.id
      ? { id: node.id, branch: { ...node.branch, ratio: (number % 8) / 10 + 0.1 } }
      : node,
  )
}

/**
 * Wraps round, so that 7 picks index 1 of three values. An empty list gives undefined, since the
 * remainder is NaN.
 */
function pick<Value>(values: readonly Value[], number: number): Value | undefined {
  return values[number % values.length]
}
