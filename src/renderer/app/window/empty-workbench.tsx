/*
 * Fills the stage with a start screen chosen from the shell's state. With a workspace selected it
 * offers a new terminal and the agents, and without one it offers a new workspace or a temporary
 * terminal. Both cases pass their texts, buttons and key bindings to `StartState`, which does the
 * drawing.
 */
import { FolderPlus, SquareTerminal } from 'lucide-react'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { StartAgentButtons } from '../../features/agents/launch/start-agent-buttons'
import { newTerminalTab } from '../../features/workspaces/new-terminal-tab'
import { openNewWorkspaceDialog } from '../../features/workspaces/new-workspace'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { useTranslator } from '../../kit/localization/use-translator'
import { selectedWorkspace } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { StartState } from './start-state'

/** What the stage shows while no view is open. */
export function EmptyWorkbench() {
  const { t } = useTranslator()
  const workspace = useShell(selectedWorkspace)
  // Read from the preferences on each change, so the shortcuts shown follow a binding that the
  // user alters.
  const keybindings = useShell(({ preferences }) => preferences.keybindings)
  // The layout of a tab that has just been selected is a moment behind.
  const isTabSelected = useShell(({ selectedSessionTabId }) => selectedSessionTabId !== null)
  // Without this the start screen would flash up between the selection of a tab and the arrival of
  // its layout. The return has to stay below the hooks, which React needs to run in the same order
  // on every draw.
  if (isTabSelected) return null
  // The click handler of the first button is wrapped so that the click event does not reach
  // `newTerminalTab` as an argument.
  if (workspace) {
    return (
      <StartState
        detail={t('app.start.workspace', { name: workspaceName(workspace) })}
        actions={
          <>
            <button type="button" className="primary-button" onClick={() => newTerminalTab()}>
              <SquareTerminal />
              {t('app.start.newTerminal')}
            </button>
            <StartAgentButtons />
          </>
        }
        shortcuts={[{ label: t('app.sidebar.newTerminal'), binding: keybindings['new-tab'] }]}
      />
    )
  }

  // Reached only with neither a selected tab nor a selected workspace. Both buttons here have a
  // matching shortcut in the list below them.
  return (
    <StartState
      detail={t('app.start.noWorkspace')}
      actions={
        <>
          <button type="button" className="primary-button" onClick={openNewWorkspaceDialog}>
            <FolderPlus />
            {t('app.start.createWorkspace')}
          </button>
          <button type="button" className="button" onClick={openTemporaryTerminal}>
            <SquareTerminal />
            {t('app.start.temporaryTerminal')}
          </button>
        </>
      }
      shortcuts={[
        { label: t('app.sidebar.newWorkspace'), binding: keybindings['new-workspace'] },
        {
          label: t('app.start.temporaryTerminalShortcut'),
          binding: keybindings['new-temporary-terminal'],
        },
      ]}
    />
  )
}
