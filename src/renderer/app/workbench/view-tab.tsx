import { X } from 'lucide-react'
import { useEffect, useRef } from 'react'
import type { WorkbenchGroup } from '../../../domain/workbench/layout'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { closeWorkbenchGroup } from '../../features/workspaces/close-terminals'
import { openTabMenu } from '../../features/workspaces/tab-menu'
import { AppKindIcon } from '../../kit/agents/app-kind-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { activeGroup, selectWorkbenchGroup } from '../../model/selection/workbench-groups'
import { useShell } from '../../model/state/shell-store'
import { dragGroup } from '../../model/workbench/view-drag'
import { viewTabOwner, viewTabTitle } from './view-tab-content'
import './view-tab.css'

/** The tab of one group of views. */
export function ViewTab({ group }: { group: WorkbenchGroup }) {
  const { id, root } = group
  const { t } = useTranslator()
  const element = useRef<HTMLDivElement>(null)
  const title = useShell(state => viewTabTitle(state, group))
  const owner = useShell(state => viewTabOwner(state, group))
  const isActive = useShell(state => activeGroup(state)?.id === id)
  const isDragging = useShell(({ workbenchDrag: drag }) => drag?.groupId === id && drag.leafId === null)
  const hoveredPart = useShell(({ workbenchDrag: drag }) =>
    drag?.hoveredTab?.groupId === id ? drag.hoveredTab.part : undefined,
  )
  const count = workbenchLeafIds(root).length
  const states = {
    'is-active': isActive,
    'is-dragging': isDragging,
    'is-merge-hover': hoveredPart === 'middle',
  }

  useEffect(() => (isActive ? keepInSight(element.current!) : undefined), [isActive])

  return (
    <div
      ref={element}
      className={classNames('view-tab', states)}
      data-view-tab-key={id}
      data-drop-before={hoveredPart && hoveredPart !== 'middle' ? hoveredPart === 'before' : undefined}
    >
      <button
        type="button"
        className="view-tab-select"
        role="tab"
        aria-selected={isActive}
        tabIndex={isActive ? 0 : -1}
        title={title}
        onPointerDown={press => dragGroup(press, id)}
        onClick={() => selectWorkbenchGroup(id)}
        onContextMenu={press => owner && openTabMenu(press, owner)}
      >
        <AppKindIcon appKind={owner?.appKind ?? 'shell'} />
        <span>{title}</span>
        {count > 1 && <small>{count}</small>}
      </button>
      <button
        type="button"
        className="view-tab-close"
        aria-label={t('app.sidebar.close', { name: title })}
        onClick={() => closeWorkbenchGroup(group)}
      >
        <X />
      </button>
    </div>
  )
}

/** Scrolls to a tab now, and whenever it or its strip has another width. */
function keepInSight(tab: HTMLElement): () => void {
  const sizes = new ResizeObserver(() =>
    tab.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' }),
  )
  for (const element of [tab, tab.parentElement!]) sizes.observe(element)
  return () => sizes.disconnect()
}
