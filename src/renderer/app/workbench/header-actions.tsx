/*
 * Draws the toolbar for the canvas: the git graph, leaving the zoom, splitting the focused pane,
 * and bringing back the file sidebar. Its state comes from the shell store, and each press calls
 * into the model or a feature, whose change to the store then redraws the buttons. Buttons that do
 * not apply are either disabled or left out.
 */
import { Columns2, GitMerge, Minimize2, PanelRight, Rows2 } from 'lucide-react'
import { openGitGraph } from '../../features/git/graph/graph-views'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { gitHistory } from '../../model/folders/repository'
import { canSplit, splitFocusedPane } from '../../model/panes/split-pane'
import { changePreferences } from '../../model/preferences/change-preferences'
import { zoomedPaneId } from '../../model/selection/front-view'
import { toggleZoom } from '../../model/selection/select-terminals'
import { useShell } from '../../model/state/shell-store'
import './header-actions.css'

/** Buttons that change how the views are arranged. */
export function HeaderActions() {
  const { t } = useTranslator()
  // Reduced to a boolean, so that a new history in place of an old one is no reason to redraw.
  const hasHistory = useShell(state => gitHistory(state) !== null)
  // Serves both as the condition for the restore button and as the id given to toggleZoom, so the
  // button undoes exactly the zoom that is shown.
  const zoomedId = useShell(zoomedPaneId)
  const isSplittable = useShell(canSplit)
  // The button can only open the sidebar. Once the preference is true it goes away, and closing is
  // done elsewhere.
  const areFilesOpen = useShell(({ preferences }) => preferences.fileSidebarOpen)

  return (
    <div className="header-actions">
      <IconButton label={t('app.toolbar.viewGitGraph')} disabled={!hasHistory} onClick={openGitGraph}>
        <GitMerge />
      </IconButton>
      {zoomedId && (
        <IconButton label={t('app.toolbar.restoreSplit')} onClick={() => toggleZoom(zoomedId)}>
          <Minimize2 />
        </IconButton>
      )}
      <IconButton
        label={t('app.toolbar.splitRight')}
        data-guide="split"
        disabled={!isSplittable}
        onClick={() => splitFocusedPane('RIGHT')}
      >
        <Columns2 />
      </IconButton>
      <IconButton
        label={t('app.toolbar.splitDown')}
        data-guide="split"
        disabled={!isSplittable}
        onClick={() => splitFocusedPane('DOWN')}
      >
        <Rows2 />
      </IconButton>
      {!areFilesOpen && (
        <IconButton
          label={t('app.toolbar.showRightSidebar')}
          onClick={() => changePreferences({ fileSidebarOpen: true })}
        >
          <PanelRight />
        </IconButton>
      )}
    </div>
  )
}
