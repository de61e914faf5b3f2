/*
 * Chooses what fills the stage and takes the pointer events of a drag over it. A covering view
 * comes first, then the zoomed pane, then the active group's tree, and last the given children.
 * The leaf ids of the chosen tree go to the slot overlay, so slots and overlay work from the same
 * tree.
 */
import type { ReactNode } from 'react'
import { Suspense } from 'react'
import { ErrorBoundary } from 'react-error-boundary'
import { workbenchLeaf } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { useTranslator } from '../../kit/localization/use-translator'
import { ViewFailure } from '../../kit/look/view-notice'
import { coveringKey, zoomedPaneId } from '../../model/selection/front-view'
import { activeGroup } from '../../model/selection/workbench-groups'
import { useShell } from '../../model/state/shell-store'
import { coveringKindOf } from '../../model/views/view-kinds'
import { dragOffCanvas, dragOverCanvas, dropOnCanvas } from './canvas-drop'
import { DockPreview } from './dock-preview'
import { SplitTree } from './split-tree'
import { WorkbenchSlotOverlay } from './workbench-slot-overlay'
import './workbench-canvas.css'

/** The stage, with the views of the active group. While there are none, it shows what it is given instead. */
export function WorkbenchCanvas({ children }: { children: ReactNode }) {
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  // False is turned into undefined below, because React would write
  // data-workbench-dragging="false", which a selector for the bare attribute still matches.
  const isDragging = useShell(({ workbenchDrag }) => workbenchDrag !== null)
  const groupTree = useShell(state => activeGroup(state)?.root)
  const zoomedId = useShell(zoomedPaneId)
  const viewKey = useShell(coveringKey)
  // Also false without a connection, and then neither the tree, nor a covering view, nor the
  // children are drawn.
  const isUncovered = isConnected && viewKey === null
  // A zoomed pane becomes a tree of one leaf, so it fills the canvas without dividers. The group's
  // own tree is untouched and returns when the zoom ends.
  const tree = isUncovered ? (zoomedId ? workbenchLeaf(zoomedId) : groupTree) : undefined

  return (
    <div
      className="canvas"
      data-workbench-dragging={isDragging || undefined}
      onPointerMove={dragOverCanvas}
      onPointerLeave={dragOffCanvas}
      onPointerUp={dropOnCanvas}
    >
      {isUncovered && !tree && children}
      {isConnected && viewKey !== null && <CoveringView key={viewKey} viewKey={viewKey} />}
      {tree && <SplitTree node={tree} />}
      <WorkbenchSlotOverlay shownIds={tree ? workbenchLeafIds(tree) : []} />
      <AwaitedView />
      <DockPreview />
    </div>
  )
}

/** Has the keyboard in place of a view that is not meant by what is typed. */
function AwaitedView() {
  // The element can be focused by script, while its tabIndex of -1 keeps it out of the Tab order.
  // The canvas mounts it in every state.
  const { t } = useTranslator()
  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups no fields
    <div
      className="awaited-view"
      role="group"
      aria-label={t('common.states.loading')}
      tabIndex={-1}
      data-takes-keyboard
    />
  )
}

/**
 * The caller keys this by viewKey, so another covering view mounts afresh and does not inherit an
 * error caught for the one before.
 */
function CoveringView({ viewKey }: { viewKey: string }) {
  // Without a matching kind the group stays empty and unnamed. While a view is loading, Suspense
  // has no fallback and shows nothing.
  const kind = coveringKindOf(viewKey)
  const title = useShell(state => kind?.title(state, viewKey))

  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups no fields
    <div className="covering-view" role="group" aria-label={title} tabIndex={-1}>
      <ErrorBoundary FallbackComponent={ViewFailure}>
        <Suspense>{kind && <kind.View viewKey={viewKey} />}</Suspense>
      </ErrorBoundary>
    </div>
  )
}
