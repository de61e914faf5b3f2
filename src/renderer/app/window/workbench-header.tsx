/*
 * Draws the strip above the stage: the name of what is shown, the tabs and the actions. The name
 * comes from the selected workspace, else from the temporary tabs, else from the machine. While
 * the left rail is closed, a button to open it stands before the name.
 */
import { PanelLeft } from 'lucide-react'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { changePreferences } from '../../model/preferences/change-preferences'
import { frontLeafId } from '../../model/selection/front-view'
import { selectedWorkspace } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { useMachineName } from '../../model/state/use-machine-name'
import { HeaderActions } from '../workbench/header-actions'
import { WorkbenchTabStrip } from '../workbench/workbench-tab-strip'
import './workbench-header.css'

/** The strip above the stage. */
export function WorkbenchHeader() {
  return (
    <header className="workbench-header">
      <WorkspaceContext />
      <WorkbenchTabStrip />
      <HeaderActions />
    </header>
  )
}

/** Whose views the stage shows. */
function WorkspaceContext() {
  const { t } = useTranslator()
  const workspace = useShell(selectedWorkspace)
  const machine = useMachineName()
  // Temporary means that a view is in front although no workspace is selected. With neither,
  // nothing is open and the machine's name is shown.
  const isTemporary = useShell(state => !selectedWorkspace(state) && frontLeafId(state) !== null)
  const isRailOpen = useShell(({ preferences }) => preferences.leftSidebarOpen)
  const scope = isTemporary ? t('app.sidebar.temporaryTabs') : machine

  // The tooltip gives the workspace's root path, which tells apart workspaces of the same name,
  // and a general text when none is selected.
  return (
    <div className="workspace-context" title={workspace?.rootPath ?? t('app.toolbar.persistentWorkspaces')}>
      {!isRailOpen && (
        <IconButton
          label={t('app.toolbar.showLeftSidebar')}
          onClick={() => changePreferences({ leftSidebarOpen: true })}
        >
          <PanelLeft />
        </IconButton>
      )}
      <strong>{workspace ? workspaceName(workspace) : scope}</strong>
    </div>
  )
}
