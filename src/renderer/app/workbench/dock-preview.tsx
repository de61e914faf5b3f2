/*
 * Outlines the spot where a dragged view would land while no tab is hovered. It reads nothing but
 * the drag state in the shell store, and takes its position from the anchor named after the
 * target's id.
 */
import type { WorkbenchPlacement } from '../../../domain/workbench/split-tree'
import type { TextKey } from '../../../locales/text-key'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import { overPlaceOf } from './surface-place'
import './dock-preview.css'

const DOCK_PLACEMENT_LABELS = {
  LEFT: 'files.workbench.place.left',
  RIGHT: 'files.workbench.place.right',
  UP: 'files.workbench.place.above',
  DOWN: 'files.workbench.place.below',
} as const satisfies Record<WorkbenchPlacement, TextKey>

/** Shows which half of a view, or of the whole canvas, a drag would take. */
export function DockPreview() {
  const { t } = useTranslator()
  // With no drag the optional chain yields undefined, which is not null, so this is false. Resting
  // on the middle of a tab sets a target and a placement too, and this check keeps the preview
  // hidden then.
  const isOverCanvas = useShell(({ workbenchDrag }) => workbenchDrag?.hoveredTab === null)
  const placement = useShell(({ workbenchDrag }) => workbenchDrag?.placement)
  const targetId = useShell(({ workbenchDrag }) => workbenchDrag?.targetId)
  if (!isOverCanvas || !placement || !targetId) return null

  return (
    <div className="browser-dock-preview" data-placement={placement} style={overPlaceOf(targetId)}>
      <span className="floating-label">{t(DOCK_PLACEMENT_LABELS[placement])}</span>
    </div>
  )
}
