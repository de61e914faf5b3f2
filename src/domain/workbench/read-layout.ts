import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import type { SplitNode } from '../workspaces/snapshot'
import type { WorkbenchGroup, WorkbenchItem, WorkbenchLayout } from './layout'
import { workbenchLeafIds } from './split-tree'

/**
 * In a large window, each of so many views has the size of a thumb. Those side by side all open at once, and a machine that
 * means harm puts thousands there.
 */
export const MOST_SIDE_BY_SIDE = 100
/** No machine has more terminals, either. */
const MOST_ITEMS = 3000

/** Reads a stored layout, which any client may have written. Nothing when the text holds no layout. */
export function readWorkbenchLayout(json: string): WorkbenchLayout | undefined {
  const layout = parseJson(json)
  if (!isPlainRecord(layout) || !Array.isArray(layout.groups)) return undefined
  return {
    groups: layout.groups.flatMap(readGroup),
    items: Array.isArray(layout.items) ? layout.items.slice(0, MOST_ITEMS).flatMap(readItem) : [],
    serviceTrees: readServiceTrees(layout.serviceTrees),
  }
}

/**
 * Brings a tree into the one form in which layouts are compared as text: trees from the wire carry empty
 * fields and another order. A node that is neither leaf nor branch is left out; null when nothing remains.
 */
export function readSplitTree(node: unknown): SplitNode | null {
  if (!isPlainRecord(node) || typeof node.id !== 'string') return null
  const { id, paneId, branch } = node
  if (typeof paneId === 'string' && paneId !== '') return { id, paneId }
  if (!isPlainRecord(branch)) return null
  const first = readSplitTree(branch.first)
  const second = readSplitTree(branch.second)
  if (!first || !second) return first ?? second
  const axis = branch.axis === 'DOWN' ? 'DOWN' : 'RIGHT'
  return { id, branch: { axis, ratio: readRatio(branch.ratio), first, second } }
}

function readRatio(ratio: unknown): number {
  return typeof ratio === 'number' && ratio > 0 && ratio < 1 ? ratio : 0.5
}

/** The views of a group that is left out get others. */
function readGroup(group: unknown): WorkbenchGroup[] {
  if (!isPlainRecord(group) || typeof group.id !== 'string') return []
  const root = readSplitTree(group.root)
  return root && workbenchLeafIds(root).length <= MOST_SIDE_BY_SIDE ? [{ id: group.id, root }] : []
}

type ItemKind = WorkbenchItem['kind']

const ITEM_READERS: Record<ItemKind, (id: string, item: Record<string, unknown>) => WorkbenchItem[]> = {
  terminal: id => [{ kind: 'terminal', id }],
  browser: id => [{ kind: 'browser', id }],
  document: (id, { path }) => (typeof path === 'string' ? [{ kind: 'document', id, path }] : []),
}

function readItem(item: unknown): WorkbenchItem[] {
  if (!isPlainRecord(item) || typeof item.id !== 'string') return []
  const isKnown = typeof item.kind === 'string' && Object.hasOwn(ITEM_READERS, item.kind)
  return isKnown ? ITEM_READERS[item.kind as ItemKind](item.id, item) : []
}

function readServiceTrees(trees: unknown): Record<string, SplitNode> {
  if (!isPlainRecord(trees)) return {}
  return Object.fromEntries(
    Object.entries(trees).flatMap(([tabId, tree]) => {
      const root = readSplitTree(tree)
      return root ? [[tabId, root]] : []
    }),
  )
}
