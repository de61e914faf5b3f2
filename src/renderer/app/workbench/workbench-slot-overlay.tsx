import { memo, Suspense, useState } from 'react'
import { ErrorBoundary } from 'react-error-boundary'
import { classNames } from '../../kit/look/class-names'
import { ViewFailure } from '../../kit/look/view-notice'
import { frontLeafId } from '../../model/selection/front-view'
import { focusWorkbenchLeaf } from '../../model/selection/workbench-groups'
import { viewScope } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import type { SurfaceProps } from '../../model/views/view-kinds'
import { leafKindOf } from '../../model/views/view-kinds'
import { overPlaceOf } from './surface-place'
import { useViewsInTurn } from './views-in-turn'
import './workbench-slot-overlay.css'

/**
 * The surfaces of the leaves, each mounted once. Wherever the layout moves a view, its surface stays the same element
 * and only changes its place. Out of sight a terminal goes, since the service keeps all of it; the others stay.
 */
export function WorkbenchSlotOverlay({ shownIds }: { shownIds: readonly string[] }) {
  const scope = useShell(viewScope)
  const items = useShell(({ workbenchLayout }) => workbenchLayout.items)
  const openIds = useViewsInTurn(shownIds)
  const leafIds = items
    .filter(({ kind, id }) => kind !== 'terminal' || openIds.includes(id))
    .map(({ id }) => id)

  // React would move the elements to follow the layout's order, and an element that moves in the document loses
  // the keyboard, and a frame in it its page.
  return leafIds
    .toSorted()
    .map(leafId => (
      <LeafSurface
        key={`${scope} ${leafId}`}
        leafId={leafId}
        isVisible={openIds.includes(leafId)}
        isAlone={shownIds.length === 1}
        position={shownIds.indexOf(leafId)}
      />
    ))
}

/** The position is the one in which the eye finds it, and so does Tab. */
const LeafSurface = memo(function LeafSurface({ position, ...props }: SurfaceProps & { position: number }) {
  const { leafId, isVisible } = props
  const Surface = useShell(state => leafKindOf(state, leafId)?.Surface)
  const isInFront = useShell(state => frontLeafId(state) === leafId)
  const [wasSeen, setWasSeen] = useState(isVisible)
  if (isVisible && !wasSeen) setWasSeen(true)
  if (!Surface || !wasSeen) return null

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what can be used stands in it
    <div
      className={classNames('workbench-surface', { 'is-keyboard-focused': isInFront })}
      style={{ ...overPlaceOf(leafId), readingOrder: `${position}` }}
      data-workbench-leaf-id={leafId}
      hidden={!isVisible}
      onPointerDown={() => focusWorkbenchLeaf(leafId)}
      // Tab has led here. The focus alone would not tell: a closing dialog gives it back to whichever leaf had it.
      onKeyUp={({ key }) => key === 'Tab' && !isInFront && focusWorkbenchLeaf(leafId)}
    >
      <ErrorBoundary FallbackComponent={ViewFailure}>
        <Suspense>
          <Surface {...props} />
        </Suspense>
      </ErrorBoundary>
    </div>
  )
})
