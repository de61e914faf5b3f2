import { SquareTerminal } from 'lucide-react'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { useTranslator } from '../../localization/use-translator'
import { openTemporaryTerminal } from '../selection/temporary-terminal'
import { selectedWorkspace } from '../state/selectors'
import { useShell } from '../state/shell-store'
import { StartState } from './start-state'

/** What the stage shows while no view is open. */
export function EmptyWorkbench() {
  const { t } = useTranslator()
  const workspace = useShell(selectedWorkspace)
  const temporaryTerminalBinding = useShell(
    ({ preferences }) => preferences.keybindings['new-temporary-terminal'],
  )
  // The layout of a tab that has just been selected is a moment behind.
  const isTabSelected = useShell(({ selectedSessionTabId }) => selectedSessionTabId !== null)
  if (isTabSelected) return null
  if (workspace) {
    const detail = t('app.start.workspace', { name: workspaceName(workspace) })
    return <StartState detail={detail} actions={null} shortcuts={[]} />
  }

  return (
    <StartState
      detail={t('app.start.noWorkspace')}
      actions={
        <button type="button" className="button" onClick={openTemporaryTerminal}>
          <SquareTerminal />
          {t('app.start.temporaryTerminal')}
        </button>
      }
      shortcuts={[{ label: t('app.start.temporaryTerminalShortcut'), binding: temporaryTerminalBinding }]}
    />
  )
}
