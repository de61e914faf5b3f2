/*
 * Tells the user, while a drag rests on a tab, which group the dragged view would join. The
 * selector does the work: it returns a title only when the drag is ready, and null hides the hint.
 */
import { createPortal } from 'react-dom'
import { TranslatedText } from '../../kit/localization/translated-text'
import type { ShellState } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { viewTabTitle } from './view-tab-content'
import './merge-hint.css'

/** Stands below the tab whose group takes what is let go there. */
export function MergeHint() {
  const title = useShell(mergeTitle)
  if (title === null) return null

  return createPortal(
    <div className="merge-hint">
      <TranslatedText
        i18nKey="files.workbench.readyToSplit"
        values={{ title }}
        components={{ strong: <strong /> }}
      />
    </div>,
    document.body,
  )
}

function mergeTitle(state: ShellState): string | null {
  const { workbenchDrag: drag, workbenchLayout } = state
  // The middle part is noted as soon as the pointer enters it, but targetId stays null until the
  // drag has rested there, so merely crossing a tab shows no hint.
  const isReady = drag?.hoveredTab?.part === 'middle' && drag.targetId !== null
  const group = isReady && workbenchLayout.groups.find(({ id }) => id === drag.targetGroupId)
  return group ? viewTabTitle(state, group) : null
}
