import type { ReactNode } from 'react'
import { workbenchLeaf } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { SplitNode } from '../../../domain/workspaces/snapshot'
import { activeGroup } from '../../model/selection/workbench-groups'
import type { FrontView } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { dragOffCanvas, dragOverCanvas, dropOnCanvas } from './canvas-drop'
import { DockPreview } from './dock-preview'
import { SplitTree } from './split-tree'
import { WorkbenchSlotOverlay } from './workbench-slot-overlay'
import './workbench-canvas.css'

/** The stage, with the views of the active group. While there are none, it shows what it is given instead. */
export function WorkbenchCanvas({ children }: { children: ReactNode }) {
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const isDragging = useShell(({ workbenchDrag }) => workbenchDrag !== null)
  const groupTree = useShell(state => activeGroup(state)?.root)
  const frontView = useShell(state => state.frontView)
  const tree = shownTree(frontView, groupTree)

  return (
    <div
      className="canvas"
      data-workbench-dragging={isDragging || undefined}
      onPointerMove={dragOverCanvas}
      onPointerLeave={dragOffCanvas}
      onPointerUp={dropOnCanvas}
    >
      {isConnected && !tree && children}
      {isConnected && tree && (
        <>
          <SplitTree node={tree} />
          <WorkbenchSlotOverlay leafIds={workbenchLeafIds(tree)} />
        </>
      )}
      <DockPreview />
    </div>
  )
}

function shownTree(frontView: FrontView, groupTree: SplitNode | undefined): SplitNode | undefined {
  switch (frontView.kind) {
    case 'split-tree':
      return groupTree
    case 'zoomed-pane':
      return workbenchLeaf(frontView.paneId)
  }
}
