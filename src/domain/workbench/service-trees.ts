import type { SplitBranchNode, SplitNode } from '../workspaces/snapshot'
import { mapWorkbenchTree, splitTopology, workbenchLeafIds } from './split-tree'

/** What a group's tree becomes when the tree that the service keeps of its session tab has changed. */
export function followServiceTree(
  groupTree: SplitNode,
  serviceTree: SplitNode,
  previousServiceTree: SplitNode | undefined,
): SplitNode {
  const complete = importSplits(groupTree, serviceTree)
  if (!previousServiceTree) return complete
  const arranged = wasRearranged(previousServiceTree, serviceTree)
    ? replaceTerminalTopology(complete, serviceTree)
    : complete
  return followRatios(arranged, serviceTree, previousServiceTree)
}

/**
 * Puts the panes that the group lacks where the service split them off: beside a single pane, so that whatever
 * the user placed next to that pane stays next to it.
 */
function importSplits(groupTree: SplitNode, serviceTree: SplitNode): SplitNode {
  const present = new Set(workbenchLeafIds(groupTree))
  const splits = new Map<string, Split[]>()

  // Answers with the first pane of the subtree that the group shows.
  const findSplits = (node: SplitNode): string | undefined => {
    if (!node.branch) return present.has(node.paneId) ? node.paneId : undefined
    const inFirst = findSplits(node.branch.first)
    const inSecond = findSplits(node.branch.second)
    const anchor = inFirst ?? inSecond
    if (anchor !== undefined && (inFirst === undefined || inSecond === undefined)) {
      const split: Split = { node, side: inFirst === undefined ? 'second' : 'first' }
      splits.set(anchor, [...(splits.get(anchor) ?? []), split])
    }
    return anchor
  }
  findSplits(serviceTree)

  if (splits.size === 0) return groupTree
  return mapWorkbenchTree(groupTree, node => (splits.get(node.paneId ?? '') ?? []).reduce(splitAround, node))
}

/**
 * Gives the group the service's arrangement of its panes. Every browser page and document goes back, with its
 * old split, beside the smallest part that holds all the panes it stood beside.
 */
function replaceTerminalTopology(groupTree: SplitNode, serviceTree: SplitNode): SplitNode {
  const isTerminal = new Set(workbenchLeafIds(serviceTree))
  const attachments: Attachment[] = []

  // Answers with the panes of the subtree.
  const findAttachments = (node: SplitNode): string[] => {
    if (!node.branch) return isTerminal.has(node.paneId) ? [node.paneId] : []
    const first = findAttachments(node.branch.first)
    const second = findAttachments(node.branch.second)
    if (first.length > 0 && second.length === 0) attachments.push({ node, side: 'first', paneIds: first })
    if (second.length > 0 && first.length === 0) attachments.push({ node, side: 'second', paneIds: second })
    return [...first, ...second]
  }
  findAttachments(groupTree)

  return attachments.reduce((tree, attachment) => attach(tree, attachment, isTerminal), serviceTree)
}

/** A split to be put around something else, which takes the place of the child on that side. */
interface Split {
  node: SplitBranchNode
  side: 'first' | 'second'
}

interface Attachment extends Split {
  paneIds: string[]
}

function splitAround(inside: SplitNode, { node, side }: Split): SplitNode {
  return { id: node.id, branch: { ...node.branch, [side]: inside } }
}

function attach(tree: SplitNode, attachment: Attachment, isTerminal: ReadonlySet<string>): SplitNode {
  const side = sideHolding(tree, attachment.paneIds, isTerminal)
  if (!tree.branch || !side) return splitAround(tree, attachment)
  return splitAround(attach(tree.branch[side], attachment, isTerminal), { node: tree, side })
}

/** The side with all the panes, when the other side has panes as well. */
function sideHolding(
  { branch }: SplitNode,
  paneIds: readonly string[],
  isTerminal: ReadonlySet<string>,
): Split['side'] | undefined {
  if (!branch) return undefined
  const first = new Set(workbenchLeafIds(branch.first).filter(id => isTerminal.has(id)))
  if (first.size === 0 || !workbenchLeafIds(branch.second).some(id => isTerminal.has(id))) return undefined
  if (paneIds.every(id => first.has(id))) return 'first'
  return paneIds.some(id => first.has(id)) ? undefined : 'second'
}

function wasRearranged(previousTree: SplitNode, tree: SplitNode): boolean {
  const previousIds = new Set(workbenchLeafIds(previousTree))
  const ids = workbenchLeafIds(tree)
  const samePanes = ids.length === previousIds.size && ids.every(id => previousIds.has(id))
  return samePanes && splitTopology(previousTree) !== splitTopology(tree)
}

/** A ratio is copied only when the service changed it, so that one set in the layout alone stays. */
function followRatios(groupTree: SplitNode, tree: SplitNode, previousTree: SplitNode): SplitNode {
  const previousRatios = branchRatios(previousTree)
  const changed = new Map(
    [...branchRatios(tree)].filter(([id, ratio]) => (previousRatios.get(id) ?? ratio) !== ratio),
  )
  if (changed.size === 0) return groupTree
  return mapWorkbenchTree(groupTree, node => {
    const ratio = changed.get(node.id)
    return node.branch && ratio !== undefined ? { id: node.id, branch: { ...node.branch, ratio } } : node
  })
}

function branchRatios(root: SplitNode): Map<string, number> {
  const ratios = new Map<string, number>()
  mapWorkbenchTree(root, node => {
    if (node.branch) ratios.set(node.id, node.branch.ratio)
    return node
  })
  return ratios
}
