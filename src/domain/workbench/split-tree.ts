import type { SplitAxis, SplitBranch, SplitNode } from '../workspaces/snapshot'

/** The side of a node on which something is put. */
export type WorkbenchPlacement = 'LEFT' | 'RIGHT' | 'UP' | 'DOWN'

/** The ids of everything the tree shows, the first child's before the second's. */
export function workbenchLeafIds(root: SplitNode): string[] {
  const leafIds: string[] = []
  const visit = (node: SplitNode): void => {
    if (node.paneId) {
      leafIds.push(node.paneId)
      return
    }
    if (node.branch?.first) visit(node.branch.first)
    if (node.branch?.second) visit(node.branch.second)
  }
  visit(root)
  return leafIds
}

/** Rebuilds the tree, children before their parent. */
export function mapWorkbenchTree(node: SplitNode, transform: (node: SplitNode) => SplitNode): SplitNode {
  const branch = fullBranch(node)
  if (!branch) return transform(node)
  const first = mapWorkbenchTree(branch.first, transform)
  const second = mapWorkbenchTree(branch.second, transform)
  return transform(withChildren(node, branch, first, second))
}

/** The tree with another share for the first side of one split. */
export function withSplitRatio(root: SplitNode, splitId: string, ratio: number): SplitNode {
  return mapWorkbenchTree(root, node =>
    node.id === splitId && node.branch ? { id: node.id, branch: { ...node.branch, ratio } } : node,
  )
}

/** The tree without that leaf; null when nothing is left. */
export function removeWorkbenchLeaf(node: SplitNode, leafId: string): SplitNode | null {
  return keepWorkbenchLeaves(node, id => id !== leafId)
}

/** A branch that loses a child gives way to the other one, which keeps its own id and ratio. */
export function keepWorkbenchLeaves(node: SplitNode, keep: (leafId: string) => boolean): SplitNode | null {
  if (node.paneId) return keep(node.paneId) ? node : null
  const branch = fullBranch(node)
  if (!branch) return null
  const first = keepWorkbenchLeaves(branch.first, keep)
  const second = keepWorkbenchLeaves(branch.second, keep)
  return first && second ? withChildren(node, branch, first, second) : (first ?? second)
}

/**
 * Puts a tree beside the target, which is named by its node id or its leaf id. The ratio is the share of
 * whichever comes first.
 */
export function insertWorkbenchTree(
  root: SplitNode,
  targetId: string,
  inserted: SplitNode,
  placement: WorkbenchPlacement,
  splitId: string,
  ratio = 0.5,
): SplitNode {
  if (root.id === targetId || root.paneId === targetId) {
    const [first, second] = isBefore(placement) ? [inserted, root] : [root, inserted]
    return { id: splitId, branch: { axis: axisOf(placement), ratio, first, second } }
  }
  const branch = fullBranch(root)
  if (!branch) return root
  const insertInto = (child: SplitNode) =>
    insertWorkbenchTree(child, targetId, inserted, placement, splitId, ratio)
  const first = insertInto(branch.first)
  const second = first === branch.first ? insertInto(branch.second) : branch.second
  return withChildren(root, branch, first, second)
}

export function findSplitNode(root: SplitNode, id: string): SplitNode | undefined {
  if (root.id === id || root.paneId === id) return root
  const branch = fullBranch(root)
  return branch && (findSplitNode(branch.first, id) ?? findSplitNode(branch.second, id))
}

/** The leaves and how they stand to each other, without node ids and ratios. */
export function splitTopology(node: SplitNode): string {
  const branch = fullBranch(node)
  if (!branch) return node.paneId ?? ''
  return `${branch.axis}(${splitTopology(branch.first)},${splitTopology(branch.second)})`
}

export function axisOf(placement: WorkbenchPlacement): SplitAxis {
  return placement === 'LEFT' || placement === 'RIGHT' ? 'RIGHT' : 'DOWN'
}

/** Whether that side comes first on its axis. */
export function isBefore(placement: WorkbenchPlacement): boolean {
  return placement === 'LEFT' || placement === 'UP'
}

/** Nodes from the wire can lack what their type promises, so both children are looked for. */
function fullBranch(node: SplitNode): SplitBranch | undefined {
  return node.branch?.first && node.branch.second ? node.branch : undefined
}

function withChildren(node: SplitNode, branch: SplitBranch, first: SplitNode, second: SplitNode): SplitNode {
  if (first === branch.first && second === branch.second) return node
  return { id: node.id, branch: { axis: branch.axis, ratio: branch.ratio, first, second } }
}
