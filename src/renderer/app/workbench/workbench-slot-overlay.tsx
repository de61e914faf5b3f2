import { TerminalPane } from '../../features/terminals/pane/terminal-pane'
import { overPlaceOf } from './surface-place'
import './workbench-slot-overlay.css'

/**
 * The shown views, each mounted once. Wherever the layout moves a view, its surface stays the same element and only
 * changes its place.
 */
export function WorkbenchSlotOverlay({ leafIds }: { leafIds: readonly string[] }) {
  // React would move the elements to follow the layout's order, and an element that moves in the document loses
  // the keyboard, and a frame in it its page.
  return leafIds.toSorted().map(leafId => (
    <div key={leafId} className="workbench-surface" style={overPlaceOf(leafId)}>
      <TerminalPane paneId={leafId} isAlone={leafIds.length === 1} />
    </div>
  ))
}
