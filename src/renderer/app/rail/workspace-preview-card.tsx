/*
 * Builds the card beside a workspace's row: its name and folder, its Git worktrees, its live
 * agents and the names of its tabs. Agents and tabs are taken from the workspace passed in. The
 * worktrees go through useListing, which begins with the listing cached in the shell store and
 * asks the machine for a newer one, so the Git section can change while the card is open.
 */
import { Folder, GitBranch } from 'lucide-react'
import { useEffect, useState } from 'react'
import { agentStatusLabelKey } from '../../../domain/agents/agent-activity'
import { agentDisplayName } from '../../../domain/agents/agent-catalog'
import type { GitWorktreeListing } from '../../../domain/git/git-records'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { type AgentEntry, liveWorkspaceAgents } from '../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { workspaceGitPreview, worktreeChangeLabel } from '../../../domain/workspaces/workspace-preview'
import { useAgentTitle } from '../../features/agents/agent-names'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { useTranslator } from '../../kit/localization/use-translator'
import { HoverCard } from '../../kit/popups/hover-card'
import { folderKey } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import './workspace-preview-card.css'

/**
 * Limits only the lines of agents. The count in the header covers all the live ones.
 */
const WORKSPACE_PREVIEW_AGENT_LIMIT = 5

/** What goes on in a workspace, without going there. */
export function WorkspacePreviewCard({ anchor, workspace }: { anchor: HTMLElement; workspace: Workspace }) {
  const { t } = useTranslator()
  const { rootPath, sessionTabs } = workspace
  const agents = liveWorkspaceAgents(workspace)
  // Goes below zero when there is room to spare, so it is tested with > 0. Seven agents give 2,
  // and a note tells of two more; three agents give -2, and there is no note.
  const hiddenAgents = agents.length - WORKSPACE_PREVIEW_AGENT_LIMIT
  // Each part is translated with its own count and then set into a third text, so a language can
  // form the two plurals and their order independently.
  const counts = t('agents.workspacePreview.counts', {
    tabs: t('agents.workspacePreview.tabs', { count: sessionTabs.length }),
    agents: t('agents.workspacePreview.agents', { count: agents.length }),
  })

  return (
    <HoverCard className="workspace-preview-card" anchor={anchor} side="right">
      <header>
        <div className="hover-card-line">
          <Folder />
          <strong>{workspaceName(workspace)}</strong>
          <small>{counts}</small>
        </div>
        <p className="hover-card-line hover-card-note" title={rootPath}>
          <span>{rootPath}</span>
        </p>
      </header>
      <Worktrees workspace={workspace} />
      <section>
        <h3>{t('agents.workspacePreview.agentsHeading')}</h3>
        {agents.slice(0, WORKSPACE_PREVIEW_AGENT_LIMIT).map(entry => (
          <AgentLine key={entry.pane.id} {...entry} />
        ))}
        {agents.length === 0 && <p className="hover-card-note">{t('agents.workspacePreview.noAgents')}</p>}
        {hiddenAgents > 0 && (
          <p className="hover-card-note">
            {t('agents.workspacePreview.moreAgents', { count: hiddenAgents })}
          </p>
        )}
      </section>
      {sessionTabs.length > 0 && (
        <footer className="hover-card-line">
          <span>{sessionTabs.map(({ name }) => name || t('agents.fallbackTitle.tab')).join(' · ')}</span>
        </footer>
      )}
    </HoverCard>
  )
}

function Worktrees({ workspace }: { workspace: Workspace }) {
  const { t } = useTranslator()
  const listing = useListing(workspace)
  // A listing that is undefined, null or without entries gives no preview, and a note takes the
  // place of the worktrees. workspaceGitPreview is thus called only with at least one entry.
  const preview = listing?.entries.length ? workspaceGitPreview(listing) : null
  // Only undefined means that no answer has come yet. Null and a listing without entries are
  // answers, and get the other note.
  const absence = listing === undefined ? 'readingGit' : 'notGitRepository'

  return (
    <section>
      <h3 className="hover-card-line">
        Git
        {preview?.origin && <small>{preview.origin}</small>}
      </h3>
      {!preview && <p className="hover-card-note">{t(`agents.workspacePreview.${absence}`)}</p>}
      {preview?.worktrees.map(worktree => (
        <div key={worktree.path} className={`hover-card-line ${worktree.isMain ? 'is-main' : 'is-linked'}`}>
          <GitBranch />
          <span>{worktree.branch || t('agents.workspacePreview.detached')}</span>
          {preview.hasChangeSummary && (
            <small className={worktree.changedFiles > 0 ? 'is-changed' : undefined}>
              {worktreeChangeLabel(worktree)}
            </small>
          )}
        </div>
      ))}
      {preview && preview.hiddenWorktrees > 0 && (
        <p className="hover-card-note">
          {t('agents.workspacePreview.moreWorktrees', { count: preview.hiddenWorktrees })}
        </p>
      )}
    </section>
  )
}

/** What the window knows, until the machine has counted the changes. Undefined while there is neither. */
function useListing(workspace: Workspace): GitWorktreeListing | null | undefined {
  // The cache goes by a key for the folder, not by the workspace's id, so workspaces with the same
  // key share a listing.
  const cached = useShell(state => state.worktreesByFolder.get(folderKey(state, workspace)))
  const [read, setRead] = useState<GitWorktreeListing | null>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a newer listing tells that the counts are old
  useEffect(() => {
    // Belongs to this run of the effect alone. When the card goes, or the workspace or its cached
    // listing changes, the cleanup turns it off, and a late answer is dropped instead of replacing
    // a newer one.
    let isWanted = true
    // The catch stands before the then, so a failed read arrives as null and is stored like an
    // answer. Otherwise the state would stay undefined, and with nothing cached the card would go
    // on saying that Git is being read.
    void quilfen
      .listGitWorktrees(workspace.id, true)
      .catch(() => null)
      .then(listing => isWanted && setRead(listing))
    return () => {
      isWanted = false
    }
  }, [workspace.id, cached])
  // The listing that was read comes first, and the cached one steps in while the read is undefined
  // or null. The last operand matters only with nothing cached: it is undefined before the answer
  // and null after a failed read, a difference that Worktrees relies on for its note.
  return read ?? cached ?? read
}

/**
 * An agent without a title goes by its display name here, and not by the general word for untitled
 * ones that its row in the rail shows.
 */
function AgentLine({ agent, tab }: AgentEntry) {
  const { t } = useTranslator()
  const title = useAgentTitle(agent)

  return (
    <div className="hover-card-line workspace-preview-agent">
      <AgentKindIcon kind={agent.kind} compact />
      <span>{title ?? agentDisplayName(agent.kind, agent.displayName)}</span>
      <AgentStatusIndicator state={agent.state} />
      <small>{`${t(agentStatusLabelKey(agent.state))} · ${tab.name || t('app.labels.tab')}`}</small>
    </div>
  )
}
