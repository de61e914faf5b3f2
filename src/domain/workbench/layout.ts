import type { SplitLeaf, SplitNode } from '../workspaces/snapshot'
import {
  findSplitNode,
  insertWorkbenchTree,
  mapWorkbenchTree,
  removeWorkbenchLeaf,
  splitTopology,
  type WorkbenchPlacement,
  withSplitRatio,
  workbenchLeafIds,
} from './split-tree'

/**
 * How one workspace's views are arranged. Every client of the service stores and reads it as JSON text and
 * compares these texts, so records keep the order of fields given here.
 */
export interface WorkbenchLayout {
  groups: WorkbenchGroup[]
  /** Everything that the layout may show. */
  items: WorkbenchItem[]
  /** The service's tree of each session tab when the layout was last brought in step with it. */
  serviceTrees: Record<string, SplitNode>
}

/** One view tab: terminals of one session tab, browser pages and documents side by side. */
export interface WorkbenchGroup {
  id: string
  root: SplitNode
}

/** The id is that of the leaf showing it: a pane's, a browser page's, or `documentLeafId` of a path. */
export type WorkbenchItem =
  { kind: 'terminal' | 'browser'; id: string } | { kind: 'document'; id: string; path: string }

export interface GroupPosition {
  targetGroupId: string
  before: boolean
}

const DOCUMENT_PREFIX = 'document:'

export function documentLeafId(path: string): string {
  return DOCUMENT_PREFIX + path
}

export function documentPathFromLeafId(leafId: string): string {
  return leafId.slice(DOCUMENT_PREFIX.length)
}

export function workbenchLeaf(leafId: string): SplitLeaf {
  return { id: `workbench-leaf-${leafId}`, paneId: leafId }
}

/**
 * Moves a leaf, or without one the whole source group, beside a node of the target group. A move that cannot
 * be done gives back the very same layout.
 */
export function moveWorkbenchItem(
  layout: WorkbenchLayout,
  sourceGroupId: string,
  targetGroupId: string,
  targetId: string,
  placement: WorkbenchPlacement,
  splitId: string,
  leafId?: string,
): WorkbenchLayout {
  const source = layout.groups.find(group => group.id === sourceGroupId)
  const target = layout.groups.find(group => group.id === targetGroupId)
  if (!source || !target || (leafId === undefined && source === target)) return layout

  const sourceLeafIds = workbenchLeafIds(source.root)
  if (leafId !== undefined && !sourceLeafIds.includes(leafId)) return layout
  if (leafId === undefined ? sourceLeafIds.includes(targetId) : leafId === targetId) return layout

  const remaining = leafId === undefined ? null : removeWorkbenchLeaf(source.root, leafId)
  const targetNode = findSplitNode(target.root, targetId)
  // The target may hold the moving leaf itself; what is left of it then stands in its place.
  const neighbour =
    targetNode && leafId !== undefined && source === target
      ? removeWorkbenchLeaf(targetNode, leafId)
      : targetNode
  const others = source === target ? remaining : target.root
  if (!neighbour || !others) return layout

  const moved = leafId === undefined ? source.root : workbenchLeaf(leafId)
  const docked = insertWorkbenchTree(others, neighbour.id, moved, placement, splitId)
  if (source === target && splitTopology(docked) === splitTopology(source.root)) return layout

  const groups = layout.groups.flatMap(group => {
    const root = group === source ? remaining : group.root
    if (group === target) return [{ id: group.id, root: docked }]
    return root ? [{ id: group.id, root }] : []
  })
  return { ...layout, groups }
}

/**
 * Gives a leaf a group of its own, at the end or beside another group. A detachment that cannot be done gives
 * back the very same layout.
 */
export function detachWorkbenchLeaf(
  layout: WorkbenchLayout,
  leafId: string,
  newGroupId: string,
  position?: GroupPosition,
): WorkbenchLayout {
  const owner = layout.groups.find(group => workbenchLeafIds(group.root).includes(leafId))
  const remaining = owner && removeWorkbenchLeaf(owner.root, leafId)
  if (!remaining) return layout

  const neighbour = position
    ? layout.groups.findIndex(group => group.id === position.targetGroupId)
    : layout.groups.length - 1
  if (neighbour < 0) return layout

  const groups = layout.groups.map(group => (group === owner ? { id: group.id, root: remaining } : group))
  const index = position?.before ? neighbour : neighbour + 1
  return { ...layout, groups: groups.toSpliced(index, 0, { id: newGroupId, root: workbenchLeaf(leafId) }) }
}

export function setSplitRatio(layout: WorkbenchLayout, splitId: string, ratio: number): WorkbenchLayout {
  return {
    ...layout,
    groups: layout.groups.map(({ id, root }) => ({ id, root: withSplitRatio(root, splitId, ratio) })),
  }
}

/** Lets the leaf that showed one document show another. */
export function renameDocumentLeaf(
  layout: WorkbenchLayout,
  oldPath: string,
  newPath: string,
): WorkbenchLayout {
  const [oldId, newId] = [documentLeafId(oldPath), documentLeafId(newPath)]
  const renameLeaf = (node: SplitNode): SplitNode =>
    node.paneId === oldId ? { id: node.id, paneId: newId } : node
  return {
    ...layout,
    groups: layout.groups.map(({ id, root }) => ({ id, root: mapWorkbenchTree(root, renameLeaf) })),
    items: layout.items.map(item =>
      item.id === oldId ? { kind: 'document', id: newId, path: newPath } : item,
    ),
  }
}
