import { findSplitNode, insertWorkbenchTree, removeWorkbenchLeaf } from '../workbench/split-tree'
import type { SplitAxis, SplitNode } from './snapshot'

/** Where a tree goes when it joins another one: beside a node, under a new branch that takes this id. */
export interface BesideNode {
  targetNodeId: string
  axis: SplitAxis
  before: boolean
  branchId: string
}

export function putBeside(root: SplitNode, inserted: SplitNode, place: BesideNode): SplitNode {
  const [before, after] = place.axis === 'RIGHT' ? (['LEFT', 'RIGHT'] as const) : (['UP', 'DOWN'] as const)
  const side = place.before ? before : after
  return insertWorkbenchTree(root, place.targetNodeId, inserted, side, place.branchId)
}

/** Undefined when the pane would come to stand beside itself. */
export function movePane(root: SplitNode, paneId: string, place: BesideNode): SplitNode | undefined {
  const leaf = findSplitNode(root, paneId)
  const target = findSplitNode(root, place.targetNodeId)
  const remaining = removeWorkbenchLeaf(root, paneId)
  // The target may be the branch that vanishes with the leaf: what is left of it stands in its place.
  const neighbour = target && removeWorkbenchLeaf(target, paneId)
  if (!leaf || !remaining || !neighbour) return undefined
  return putBeside(remaining, leaf, { ...place, targetNodeId: neighbour.id })
}
