import { Columns2, Minimize2, Rows2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslator } from '../../localization/use-translator'
import { splitFocusedPane } from '../panes/split-pane'
import { zoomedPaneId } from '../selection/front-view'
import { toggleZoom } from '../selection/select-terminals'
import { currentTab } from '../state/selectors'
import { useShell } from '../state/shell-store'
import './header-actions.css'

/** Buttons that change how the views are arranged. */
export function HeaderActions() {
  const { t } = useTranslator()
  const zoomedId = useShell(zoomedPaneId)
  const canSplit = useShell(state => currentTab(state) !== undefined)

  return (
    <div className="header-actions">
      {zoomedId && (
        <HeaderAction label={t('app.toolbar.restoreSplit')} run={() => toggleZoom(zoomedId)}>
          <Minimize2 />
        </HeaderAction>
      )}
      <HeaderAction
        label={t('app.toolbar.splitRight')}
        guide="split"
        disabled={!canSplit}
        run={() => splitFocusedPane('RIGHT')}
      >
        <Columns2 />
      </HeaderAction>
      <HeaderAction
        label={t('app.toolbar.splitDown')}
        guide="split"
        disabled={!canSplit}
        run={() => splitFocusedPane('DOWN')}
      >
        <Rows2 />
      </HeaderAction>
    </div>
  )
}

interface HeaderActionProps {
  label: string
  /** The name under which the tours find the button. */
  guide?: string
  disabled?: boolean
  run: () => void
  children: ReactNode
}

function HeaderAction({ label, guide, disabled, run, children }: HeaderActionProps) {
  return (
    <button
      type="button"
      className="icon-button"
      title={label}
      aria-label={label}
      data-guide={guide}
      disabled={disabled}
      onClick={run}
    >
      {children}
    </button>
  )
}
