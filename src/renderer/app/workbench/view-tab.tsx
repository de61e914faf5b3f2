/*
 * Draws one tab of the strip, for either a group of the layout or a covering view. ViewTab decides
 * which by the key, and both variants hand their title, content and handlers to the shared Tab.
 * Tab reads the active view and the drag from the store, and marks its element with the key by
 * which the drop and animation code finds it. Selecting, closing and dragging go through the
 * model, so the strip redraws from the store.
 */
import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useEffect, useRef } from 'react'
import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { openTabMenu } from '../../features/workspaces/tab-menu'
import { useTranslator } from '../../kit/localization/use-translator'
import { scrollBehavior } from '../../kit/look/calm'
import { classNames } from '../../kit/look/class-names'
import { EndText } from '../../kit/look/end-text'
import { groupFrontLeafId } from '../../model/selection/workbench-groups'
import { useShell } from '../../model/state/shell-store'
import { closeWorkbenchGroup } from '../../model/views/close-views'
import type { CoveringKind } from '../../model/views/view-kinds'
import { coveringKindOf, leafKindOf } from '../../model/views/view-kinds'
import { activeViewTab, selectViewTab } from '../../model/views/view-tabs'
import { dragGroup } from '../../model/workbench/view-drag'
import { isPreviewTab, viewTabOwner, viewTabTitle } from './view-tab-content'
import './view-tab.css'

export function ViewTab({ viewKey }: { viewKey: string }) {
  // Looked up even when the key belongs to a covering view, because hooks have to run in the same
  // order on each render.
  const group = useShell(({ workbenchLayout }) => workbenchLayout.groups.find(({ id }) => id === viewKey))
  const kind = coveringKindOf(viewKey)
  if (kind) return <CoveringTab viewKey={viewKey} kind={kind} />
  // A key whose group has left the layout gives undefined, and then no tab is drawn.
  return group && <GroupTab group={group} />
}

function GroupTab({ group }: { group: WorkbenchGroup }) {
  const title = useShell(state => viewTabTitle(state, group))
  // Undefined when no session tab has a terminal in the group; a right click then opens no tab
  // menu.
  const owner = useShell(state => viewTabOwner(state, group))
  const isPreview = useShell(state => isPreviewTab(state, group))
  const leafId = useShell(state => groupFrontLeafId(state, group))
  // A leaf without a known kind leaves both undefined: the tab has no icon and its title is a
  // plain span.
  const { Icon, isNamedByHost } = useShell(state => leafKindOf(state, leafId)) ?? {}
  // The badge appears from two leaves on. EndText is kept for a single leaf, since the title of a
  // larger group can join several names.
  const count = workbenchLeafIds(group.root).length

  return (
    <Tab
      viewKey={group.id}
      title={title}
      isPreview={isPreview}
      onPointerDown={press => dragGroup(press, group.id)}
      onContextMenu={press => owner && openTabMenu(press, owner)}
      onClose={() => closeWorkbenchGroup(group)}
    >
      {Icon && <Icon leafId={leafId} />}
      {isNamedByHost && count === 1 ? <EndText>{title}</EndText> : <span>{title}</span>}
      {count > 1 && <small>{count}</small>}
    </Tab>
  )
}

/**
 * Passes neither a pointer nor a context menu handler, so this tab cannot be dragged and has no
 * tab menu.
 */
function CoveringTab({ viewKey, kind }: { viewKey: string; kind: CoveringKind }) {
  const title = useShell(state => kind.title(state, viewKey))

  return (
    <Tab viewKey={viewKey} title={title} closeLabel={kind.closeLabel?.()} onClose={() => kind.close(viewKey)}>
      <kind.Icon />
      <span>{title}</span>
    </Tab>
  )
}

/**
 * The handlers and children picked here are spread onto the select button, not the outer element,
 * so pressing the close button starts no drag.
 */
interface TabProps extends Pick<ComponentProps<'button'>, 'onPointerDown' | 'onContextMenu' | 'children'> {
  viewKey: string
  title: string
  isPreview?: boolean
  closeLabel?: string
  onClose: () => void
}

function Tab({ viewKey, title, isPreview = false, closeLabel, onClose, ...button }: TabProps) {
  const { t } = useTranslator()
  const element = useRef<HTMLDivElement>(null)
  // Only the active tab gets tabIndex 0, which makes the strip a single stop for the Tab key.
  const isActive = useShell(state => activeViewTab(state) === viewKey)
  // A drag with a leafId pulls one view out of the group, and its tab stays unmarked; null means
  // the whole group is moving.
  const isDragging = useShell(({ workbenchDrag: drag }) => drag?.groupId === viewKey && drag.leafId === null)
  // Undefined for all tabs but the hovered one. From it, data-drop-before becomes "true" for the
  // part before and "false" for the part after; for the middle the attribute is absent and
  // is-merge-hover applies.
  const hoveredPart = useShell(({ workbenchDrag: drag }) =>
    drag?.hoveredTab?.groupId === viewKey ? drag.hoveredTab.part : undefined,
  )
  const states = {
    'is-active': isActive,
    'is-preview': isPreview,
    'is-dragging': isDragging,
    'is-merge-hover': hoveredPart === 'middle',
  }

  // The returned function is the effect's cleanup, so the observer is disconnected when the tab
  // stops being active or is removed.
  useEffect(() => (isActive ? keepInSight(element.current!) : undefined), [isActive])

  return (
    <div
      ref={element}
      className={classNames('view-tab', states)}
      data-view-tab-key={viewKey}
      data-drop-before={hoveredPart && hoveredPart !== 'middle' ? hoveredPart === 'before' : undefined}
    >
      <button
        type="button"
        className="view-tab-select"
        role="tab"
        aria-selected={isActive}
        aria-keyshortcuts="Delete"
        tabIndex={isActive ? 0 : -1}
        title={title}
        onClick={() => selectViewTab(viewKey)}
        onKeyDown={({ key }) => key === 'Delete' && onClose()}
        {...button}
      />
      {/* For the pointer. A list of tabs may hold nothing else, and keys close the tab itself. */}
      <button
        type="button"
        className="view-tab-close"
        tabIndex={-1}
        aria-hidden
        title={closeLabel ?? t('files.workbench.closeTab', { title })}
        // It goes with its tab, and the keyboard stays with the view in front.
        onMouseDown={press => press.preventDefault()}
        onClick={onClose}
      >
        <X />
      </button>
    </div>
  )
}

/** Scrolls to a tab now, and whenever it or its strip has another width. */
function keepInSight(tab: HTMLElement): () => void {
  // An observer reports once as soon as it starts to observe, which makes the first scroll without
  // a call of its own. With "nearest", a tab already in full view stays where it is.
  const sizes = new ResizeObserver(() =>
    tab.scrollIntoView({ behavior: scrollBehavior(), block: 'nearest', inline: 'nearest' }),
  )
  // The strip is observed too, since narrowing it can hide a tab whose own width stays the same.
  // The tab must lie within a .tab-strip element.
  for (const element of [tab, tab.closest('.tab-strip')!]) sizes.observe(element)
  return () => sizes.disconnect()
}
