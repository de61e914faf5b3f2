/*
 * Turns the stored tree of splits into nested flex boxes. SplitTree and Split call each other down
 * to the leaves, and each leaf becomes an empty slot whose anchor name lets other elements be
 * positioned over it. Ratios come from the tree unless the store holds a preview.
 */
import { memo } from 'react'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { SplitBranch, SplitNode } from '../../../domain/workspaces/snapshot'
import { paneName } from '../../features/terminals/pane/pane-name'
import type { ShellState } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { leafItem, leafTitle } from '../../model/views/view-kinds'
import { SplitDivider } from './split-divider'
import { placeOf } from './surface-place'
import './split-tree.css'

/** Divides the canvas as the tree says. Its leaves only keep the places over which the surfaces lie. */
export const SplitTree = memo(function SplitTree({ node }: { node: SplitNode }) {
  // A node with a branch divides further; one without is a leaf, and its paneId names the slot and
  // its anchor.
  if (node.branch) return <Split id={node.id} branch={node.branch} />
  return <div className="split-slot" data-workbench-slot={node.paneId} style={placeOf(node.paneId)} />
})

/**
 * Nests through the memoized SplitTree, so a new ratio redraws this split but not the subtrees
 * whose node objects stay the same.
 */
function Split({ id, branch }: { id: string; branch: SplitBranch }) {
  // A preview wins over the stored ratio, which lets both sides follow the pointer before anything
  // is committed.
  const ratio = useShell(({ splitRatioPreviews }) => splitRatioPreviews.get(id) ?? branch.ratio)
  // The divider is named after the first leaf of its first side. The assertion relies on a subtree
  // having at least one leaf.
  const sizedName = useShell(state => leafName(state, workbenchLeafIds(branch.first)[0]!))
  // One browser leaf anywhere in each side is enough; the two need not touch the divider.
  const isBetweenPages = useShell(state => hasPage(state, branch.first) && hasPage(state, branch.second))
  const direction = branch.axis === 'DOWN' ? 'column' : 'row'

  return (
    <div className={`split-tree direction-${direction}`} data-split-node-id={id}>
      <div className="split-child" style={{ flexGrow: ratio }}>
        <SplitTree node={branch.first} />
      </div>
      <SplitDivider
        splitId={id}
        name={sizedName}
        direction={direction}
        ratio={ratio}
        isBetweenPages={isBetweenPages}
      />
      <div className="split-child" style={{ flexGrow: 1 - ratio }}>
        <SplitTree node={branch.second} />
      </div>
    </div>
  )
}

function hasPage(state: ShellState, node: SplitNode): boolean {
  return workbenchLeafIds(node).some(id => leafItem(state, id)?.kind === 'browser')
}

/** The terminals of a group share their tab's title, which would not tell them apart. */
function leafName(state: ShellState, leafId: string): string {
  return leafItem(state, leafId)?.kind === 'terminal' ? paneName(state, leafId) : leafTitle(state, leafId)
}
