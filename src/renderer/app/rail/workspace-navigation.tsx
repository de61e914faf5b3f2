/*
 * Lays out the rail's workspaces: a heading with their count, the monitor switch and a button for
 * a new one, then a row for each, then the temporary tabs. Its only own state is the id of the
 * workspace being dragged, which the rows report through onLift and get back as isLifted. The
 * list's class is more than looks: a row finds the list by 'workspace-list' when a drag starts,
 * and takes the workspace groups directly inside it as the items to sort.
 */
import { FolderPlus, Plus } from 'lucide-react'
import { useState } from 'react'
import { EMPTY_WORKSPACES } from '../../../domain/workspaces/snapshot-lookups'
import { MonitorActivationNotice, MonitorSwitch } from '../../features/agents/monitor/monitor-switch'
import { openNewWorkspaceDialog } from '../../features/workspaces/new-workspace'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { IconButton } from '../../kit/look/icon-button'
import { useShell } from '../../model/state/shell-store'
import { rail } from './rail-store'
import { TemporaryTabs } from './temporary-tabs'
import { WorkspaceRailRow } from './workspace-rail-row'
import './workspace-navigation.css'

/** The machine's workspaces with what runs in them, and below them the tabs that belong to none. */
export function WorkspaceNavigation() {
  const { t } = useTranslator()
  const workspaces = useShell(({ snapshot }) => snapshot?.workspaces ?? EMPTY_WORKSPACES)
  // Without a snapshot this compares undefined with 0 and is false, so the button for a first
  // workspace waits until the machine is known to have none. The length of the fallback array
  // above is 0 in both cases and could not tell them apart.
  const isMachineEmpty = useShell(({ snapshot }) => snapshot?.workspaces.length === 0)
  const showsAgentShortcuts = rail.use(({ agentShortcutHintVisible }) => agentShortcutHintVisible)
  // One id is enough, as a single row is lifted at a time. The rows are memoized and get the
  // setter itself, which React keeps the same between renders; a function written inline would
  // make them all render again.
  const [liftedWorkspaceId, setLiftedWorkspaceId] = useState<string | null>(null)
  const listStates = {
    'is-sorting': liftedWorkspaceId !== null,
    'shows-agent-shortcuts': showsAgentShortcuts,
  }

  return (
    <section className="workspace-navigation" aria-label={t('app.sidebar.workspaces')}>
      <div className="rail-section-heading">
        <span className="rail-section-title">{t('app.sidebar.workspaces')}</span>
        <span className="rail-section-count">{workspaces.length}</span>
        <div className="rail-section-actions">
          <MonitorSwitch />
          <IconButton
            className="rail-section-add"
            label={t('app.sidebar.newWorkspace')}
            data-guide="new-workspace"
            onClick={openNewWorkspaceDialog}
          >
            <Plus />
          </IconButton>
        </div>
      </div>
      <MonitorActivationNotice />
      <div className={classNames('workspace-list', listStates)} data-guide="workspaces" data-guide-content>
        {workspaces.map(workspace => (
          <WorkspaceRailRow
            key={workspace.id}
            workspace={workspace}
            isLifted={workspace.id === liftedWorkspaceId}
            onLift={setLiftedWorkspaceId}
          />
        ))}
        <TemporaryTabs />
        {isMachineEmpty && (
          <button type="button" className="row empty-workspaces" onClick={openNewWorkspaceDialog}>
            <FolderPlus />
            {t('app.sidebar.addFirstWorkspace')}
          </button>
        )}
      </div>
    </section>
  )
}
