/*
 * Draws the workbench's tab bar: a tab for each key in the store's order, the control for a new
 * tab, empty space behind them and the merge hint. The tabs come from the shell store, and
 * keyboard choices go back to it through `showViewTab`. Pointer events on the strip are handed to
 * the drag handlers, while key presses are handled on the inner tab list alone.
 */
import { type KeyboardEvent, useRef, type WheelEvent } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { useShell } from '../../model/state/shell-store'
import { showViewTab, viewTabOrder } from '../../model/views/view-tabs'
import { MergeHint } from './merge-hint'
import { NewTabControl } from './new-tab-control'
import { dragOffTabs, dragOverTabs, dropOnTabs } from './tab-drop'
import { useTabReorderAnimation } from './tab-reorder-animation'
import { ViewTab } from './view-tab'
import './workbench-tab-strip.css'

/** A tab for each group of the workbench, which can be dragged to other places and take what is dragged. */
export function WorkbenchTabStrip() {
  const { t } = useTranslator()
  const strip = useRef<HTMLDivElement>(null)
  // The shallow comparison goes by the keys themselves, so a new array with the same keys in the
  // same order does not render the strip again.
  const keys = useShell(useShallow(viewTabOrder))
  const isDragging = useShell(({ workbenchDrag }) => workbenchDrag !== null)
  // Joined into one string, the keys change by value exactly when a tab comes, goes or moves.
  useTabReorderAnimation(strip, keys.join('\0'))

  return (
    <>
      <div
        ref={strip}
        className={classNames('tab-strip', { 'is-dragging': isDragging })}
        data-guide="tab-bar"
        onWheel={scrollTabStripOnWheel}
        onPointerMove={dragOverTabs}
        onPointerLeave={dragOffTabs}
        onPointerUp={dropOnTabs}
      >
        <div
          className="tab-strip-tabs"
          role="tablist"
          aria-label={t('app.toolbar.openTabs')}
          onKeyDown={showTabByKey}
        >
          {keys.map(key => (
            <ViewTab key={key} viewKey={key} />
          ))}
        </div>
        <NewTabControl />
        <div className="tab-strip-drag-space" aria-hidden="true" />
      </div>
      <MergeHint />
    </>
  )
}

function showTabByKey(press: KeyboardEvent<HTMLElement>): void {
  const tabs = [...press.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
  const index = tabs.indexOf(press.target as HTMLElement)
  // The indexes are read by `at`, where -1 is the last tab. With three tabs, ArrowLeft on the
  // first gives -1 and so the third; ArrowRight on the third gives 3 % 3 = 0.
  const indexes: Partial<Record<string, number>> = {
    Home: 0,
    End: -1,
    ArrowLeft: index - 1,
    ArrowRight: (index + 1) % tabs.length,
  }
  const next = indexes[press.key]
  // Other keys, and presses whose target is not itself a tab, keep what they normally do.
  if (index < 0 || next === undefined) return
  press.preventDefault()
  const tab = tabs.at(next)!
  showViewTab(tab.closest<HTMLElement>('[data-view-tab-key]')!.dataset.viewTabKey!)
  tab.focus()
}

/** A mouse has no sideways wheel for the tabs that are out of sight. */
function scrollTabStripOnWheel({ currentTarget, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  if (Math.abs(deltaY) > Math.abs(deltaX)) currentTarget.scrollLeft += deltaY
}
