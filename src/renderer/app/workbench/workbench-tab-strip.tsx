import { Plus } from 'lucide-react'
import { type KeyboardEvent, useRef, type WheelEvent } from 'react'
import { newTab } from '../../features/workspaces/new-terminal-tab'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { IconButton } from '../../kit/look/icon-button'
import { showWorkbenchGroup } from '../../model/selection/workbench-groups'
import { useShell } from '../../model/state/shell-store'
import { MergeHint } from './merge-hint'
import { dragOffTabs, dragOverTabs, dropOnTabs } from './tab-drop'
import { useTabReorderAnimation } from './tab-reorder-animation'
import { ViewTab } from './view-tab'
import './workbench-tab-strip.css'

/** A tab for each group of the workbench, which can be dragged to other places and take what is dragged. */
export function WorkbenchTabStrip() {
  const { t } = useTranslator()
  const strip = useRef<HTMLDivElement>(null)
  const groups = useShell(({ workbenchLayout }) => workbenchLayout.groups)
  const isDragging = useShell(({ workbenchDrag }) => workbenchDrag !== null)
  useTabReorderAnimation(strip, groups.map(({ id }) => id).join('\0'))

  return (
    <>
      <div
        ref={strip}
        className={classNames('tab-strip', { 'is-dragging': isDragging })}
        role="tablist"
        aria-label={t('app.toolbar.openTabs')}
        data-guide="tab-bar"
        onKeyDown={showTabByKey}
        onWheel={scrollTabStripOnWheel}
        onPointerMove={dragOverTabs}
        onPointerLeave={dragOffTabs}
        onPointerUp={dropOnTabs}
      >
        {groups.map(group => (
          <ViewTab key={group.id} group={group} />
        ))}
        <NewTabControl />
        <div className="tab-strip-drag-space" aria-hidden="true" />
      </div>
      <MergeHint />
    </>
  )
}

function NewTabControl() {
  const { t } = useTranslator()
  const isAnythingSelected = useShell(
    ({ selectedWorkspaceId, selectedSessionTabId }) =>
      selectedWorkspaceId !== null || selectedSessionTabId !== null,
  )
  if (!isAnythingSelected) return null

  return (
    <div className="new-tab-control">
      <IconButton
        className="new-tab-button"
        label={t('app.sidebar.newTerminal')}
        data-guide="new-tab"
        onClick={newTab}
      >
        <Plus />
      </IconButton>
    </div>
  )
}

function showTabByKey(press: KeyboardEvent<HTMLElement>): void {
  const tabs = [...press.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
  const index = tabs.indexOf(press.target as HTMLElement)
  const indexes: Partial<Record<string, number>> = {
    Home: 0,
    End: -1,
    ArrowLeft: index - 1,
    ArrowRight: (index + 1) % tabs.length,
  }
  const next = indexes[press.key]
  if (index < 0 || next === undefined) return
  press.preventDefault()
  const tab = tabs.at(next)!
  showWorkbenchGroup(tab.closest<HTMLElement>('[data-view-tab-key]')!.dataset.viewTabKey!)
  tab.focus()
}

/** A mouse has no sideways wheel for the tabs that are out of sight. */
function scrollTabStripOnWheel({ currentTarget, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  if (Math.abs(deltaY) > Math.abs(deltaX)) currentTarget.scrollLeft += deltaY
}
