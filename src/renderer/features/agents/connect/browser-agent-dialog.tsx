/*
 * Shows the dialog that connects an agent to a browser tab, taken from the agents running in its
 * workspace, from past conversations or from a newly launched one. All three lists end in
 * `choose`, which obtains a pane and agent id, connects them to the tab and closes the dialog.
 * While that runs, `busyWith` holds the key of the choice, which locks the other choices and marks
 * the one in progress. A failure leaves the dialog open with its message.
 */
import { LoaderCircle } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { agentStatusLabelKey } from '../../../../domain/agents/agent-activity'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { AGENT_INTEGRATION_PROVIDERS } from '../../../../domain/agents/agent-integration'
import { isAgentPresent } from '../../../../domain/agents/agent-state'
import { type LaunchAgent, launchAgentKind, launchAgentName } from '../../../../domain/agents/launch-agents'
import { type BrowserTabView, connectedAgentPane } from '../../../../domain/browser/browser-tab'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { Workspace } from '../../../../domain/workspaces/snapshot'
import {
  type AgentEntry,
  findWorkspaceInSnapshot,
  workspaceAgents,
} from '../../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../../kit/agents/agent-status-indicator'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import { type WordTab, WordTabs } from '../../../kit/look/word-tabs'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell, useShell } from '../../../model/state/shell-store'
import { browserAgentDialog } from '../../browser/agent/browser-agent-dialog-slot'
import { launchAgentForBrowser, type PaneAgent } from './launch-review-agent'
import './browser-agent-dialog.css'

/**
 * Typed as plain strings so that `includes` accepts whatever provider a history entry names.
 */
const PROVIDERS: readonly string[] = AGENT_INTEGRATION_PROVIDERS.map(launchAgentKind)
/**
 * The limit applies to what is requested. Entries of other providers are filtered out afterwards,
 * so fewer may be shown.
 */
const MOST_CONVERSATIONS = 200

type Source = 'running' | 'resume' | 'new'

/** Chooses the agent that sees and uses a browser page, and gets the comments on it. */
export function BrowserAgentDialog({ tab }: { tab: BrowserTabView }) {
  const { t } = useTranslator()
  // Undefined if the snapshot does not hold the tab's workspace. The running list is then empty,
  // and the other two sources are disabled.
  const workspace = useShell(({ snapshot }) => findWorkspaceInSnapshot(snapshot, tab.workspaceId))
  const [source, setSource] = useState<Source>('running')
  /** The choice that is being made real. */
  const [busyWith, setBusyWith] = useState<string | null>(null)
  const [error, setError] = useState('')
  const isBusy = busyWith !== null
  // Null while no agent is connected, which also decides whether the title speaks of connecting or
  // of switching.
  const connectedPaneId = connectedAgentPane(tab)
  const agents = workspace ? workspaceAgents(workspace) : []
  const sources: WordTab<Source>[] = [
    {
      tab: 'running',
      name: (
        <>
          {t('browser.agentDialog.running')}
          <small>{agents.length}</small>
        </>
      ),
      disabled: isBusy,
    },
    { tab: 'resume', name: t('browser.agentDialog.resume'), disabled: isBusy || !workspace },
    { tab: 'new', name: t('browser.agentDialog.newAgent'), disabled: isBusy || !workspace },
  ]

  // An error belongs to the source in which it arose, so it goes when another is shown.
  const show = (next: Source) => {
    setSource(next)
    setError('')
  }
  // `find` may answer at once, as for a running agent, or after a launch. Awaiting it inside the
  // try brings failures of finding and of connecting to the same message.
  const choose = async (key: string, find: () => PaneAgent | Promise<PaneAgent>) => {
    setBusyWith(key)
    setError('')
    try {
      await connect(tab.id, await find())
      // Names the tab it worked for, as the slot may have changed during the waits. It is reached
      // only once the connection has succeeded.
      browserAgentDialog.closeFor(tab.id)
    } catch (failure) {
      setError(shownErrorMessage(failure))
    }
    // Reached after success and failure alike, since the catch does not throw again. After a
    // failure the choices can be used once more.
    setBusyWith(null)
  }
  // The key must be the one the list compares with `busyWith`, or the chosen row would not show
  // that it is starting.
  const launch = (key: string, wanted: LaunchAgent | AgentHistoryEntry) =>
    void choose(key, () => launchAgentForBrowser(tab.workspaceId, wanted))

  return (
    <Dialog
      title={t(`browser.agentDialog.${connectedPaneId ? 'switchTitle' : 'connectTitle'}`)}
      explanation={t('browser.agentDialog.description')}
      onClose={isBusy ? undefined : browserAgentDialog.close}
      footer={
        <button type="button" className="button" disabled={isBusy} onClick={browserAgentDialog.close}>
          {t('common.actions.notNow')}
        </button>
      }
    >
      <WordTabs label={t('browser.agentDialog.sources')} tabs={sources} shown={source} onShow={show} />
      <div className="browser-agent-choices">
        {source === 'running' && (
          <RunningAgents
            agents={agents}
            workspace={workspace}
            connectedPaneId={connectedPaneId}
            busyWith={busyWith}
            onChoose={agent => choose(agent.paneId, () => agent)}
          />
        )}
        {source === 'resume' && workspace && (
          <Conversations workspace={workspace} busyWith={busyWith} onChoose={launch} onFailure={setError} />
        )}
        {source === 'new' && workspace && (
          <Choices label={t('browser.agentDialog.newList')}>
            {AGENT_INTEGRATION_PROVIDERS.map(agent => (
              <Choice
                key={agent}
                kind={launchAgentKind(agent)}
                name={launchAgentName(agent)}
                detail={workspace.rootPath}
                state={busyWith === agent && t('browser.agentDialog.starting')}
                isDisabled={isBusy}
                onChoose={() => launch(agent, agent)}
              />
            ))}
          </Choices>
        )}
      </div>
      {isBusy && source !== 'running' && (
        <p className="browser-agent-starting" role="status">
          <LoaderCircle className="spinner" />
          {t('browser.agentDialog.startingAgent')}
        </p>
      )}
      <ModalError text={error} />
    </Dialog>
  )
}

/**
 * Connects the pane's agent to the browser tab and takes over the snapshot that comes back, so the
 * change shows without waiting for another update.
 */
async function connect(browserId: string, { paneId, agentId }: PaneAgent): Promise<void> {
  const snapshot = await quilfen.connectBrowserAgent(browserId, paneId, agentId)
  // The user may have switched services during the call. A snapshot of service A must not replace
  // the state while B is connected, so the ids are compared with the connection of now.
  if (snapshot && connectedServiceId(shell.getState()) === snapshot.serviceId) shell.setState({ snapshot })
}

interface RunningAgentsProps {
  agents: readonly AgentEntry[]
  workspace: Workspace | undefined
  connectedPaneId: string | null
  busyWith: string | null
  onChoose: (agent: PaneAgent) => void
}

/**
 * Lists every agent of the workspace, including those that cannot be chosen, with the reason in
 * place of their status.
 */
function RunningAgents({ agents, workspace, connectedPaneId, busyWith, onChoose }: RunningAgentsProps) {
  const { t } = useTranslator()
  if (agents.length === 0) return <Nothing title="noAgents" hint="noAgentsHint" />
  const place = workspace ? workspaceName(workspace) : t('browser.agentDialog.thisWorkspace')

  return (
    <Choices label={t('browser.agentDialog.runningList', { workspace: place })}>
      {agents.map(({ agent, tab, pane }) => {
        const isConnected = pane.id === connectedPaneId
        // Either is enough: the terminal has ended, or the agent in it is no longer present.
        const hasExited = pane.exited || !isAgentPresent(agent.state)
        // The order is the precedence, as the first that applies is shown. A pane that is
        // connected and has exited reads as connected; while it is being connected, that comes
        // before both.
        const states = [
          [busyWith === pane.id, 'browser.agentDialog.connecting'],
          [isConnected, 'browser.agentDialog.connected'],
          [hasExited, 'browser.agentDialog.exited'],
        ] as const
        // Undefined if none applies, and the row then shows the agent's live status instead.
        const state = states.find(([applies]) => applies)?.[1]
        return (
          <Choice
            key={pane.id}
            kind={agent.kind}
            name={agentDisplayName(agent.kind, agent.displayName) || t('agents.fallbackName')}
            detail={
              [tab.customName, pane.title].filter(Boolean).join(' · ') ||
              agent.cwd ||
              t('browser.agentDialog.terminal')
            }
            state={
              state ? (
                t(state)
              ) : (
                <>
                  <AgentStatusIndicator state={agent.state} />
                  <span aria-hidden="true">{t(agentStatusLabelKey(agent.state))}</span>
                </>
              )
            }
            isCurrent={isConnected}
            isDisabled={busyWith !== null || hasExited || isConnected}
            onChoose={() => onChoose({ paneId: pane.id, agentId: agent.id })}
          />
        )
      })}
    </Choices>
  )
}

interface ConversationsProps {
  workspace: Workspace
  busyWith: string | null
  /**
   * The key comes back with the entry, so that the dialog can mark this row as busy.
   */
  onChoose: (key: string, entry: AgentHistoryEntry) => void
  onFailure: (text: string) => void
}

function Conversations({ workspace, busyWith, onChoose, onFailure }: ConversationsProps) {
  const { t } = useTranslator()
  const { id, rootPath } = workspace
  // Null means still loading, an empty list means that there is nothing to resume.
  const [entries, setEntries] = useState<readonly AgentHistoryEntry[] | null>(null)

  // Loads anew when the workspace or its folder changes. `onFailure` is a dependency too, so it
  // has to keep its identity between renders, as a state setter does; an inline function would
  // request the history on each render of the parent.
  useEffect(() => {
    let isShown = true
    // Takes away the list of the previous workspace, whose conversations could otherwise be chosen
    // while the new one loads.
    setEntries(null)
    quilfen.listAgentHistory(id, MOST_CONVERSATIONS, 'workspace', rootPath).then(
      listing =>
        isShown && setEntries(listing.entries.filter(({ provider }) => PROVIDERS.includes(provider))),
      failure => {
        if (!isShown) return
        // Ends the loading note. The empty list shows its own note, and the reason appears as the
        // dialog's error.
        setEntries([])
        onFailure(shownErrorMessage(failure))
      },
    )
    // An answer that arrives after this is dropped, so a slow request for one workspace cannot
    // overwrite the list of the next.
    return () => {
      isShown = false
    }
  }, [id, rootPath, onFailure])

  if (!entries) return <p className="empty-note">{t('browser.agentDialog.loadingHistory')}</p>
  if (entries.length === 0) return <Nothing title="noHistory" hint="noHistoryHint" />
  return (
    <Choices label={t('browser.agentDialog.resumeList')}>
      {entries.map(entry => {
        // The provider is part of the key, so equal session ids of two providers stay apart.
        const key = `${entry.provider} ${entry.sessionId}`
        // A conversation that is current or has an active session tab is already running, so it is
        // marked as such and cannot be resumed here.
        const isRunning = entry.current || entry.activeSessionTabId !== ''
        return (
          <Choice
            key={key}
            kind={entry.provider}
            name={entry.title || t('browser.agentDialog.untitledConversation')}
            detail={`${agentDisplayName(entry.provider)} · ${entry.worktreeBranch || entry.worktreePath}`}
            state={
              busyWith === key
                ? t('browser.agentDialog.starting')
                : isRunning && t('browser.agentDialog.running')
            }
            isDisabled={busyWith !== null || !entry.resumeAvailable || isRunning}
            onChoose={() => onChoose(key, entry)}
          />
        )
      })}
    </Choices>
  )
}

function Nothing({
  title,
  hint,
}: {
  /**
   * Literal types rather than strings, because the translation keys are put together from them.
   */
  title: 'noAgents' | 'noHistory'
  hint: 'noAgentsHint' | 'noHistoryHint'
}) {
  const { t } = useTranslator()
  return (
    <p className="empty-note">
      {t(`browser.agentDialog.${title}`)}
      <br />
      {t(`browser.agentDialog.${hint}`)}
    </p>
  )
}

function Choices({ label, children }: { label: string; children: ReactNode }) {
  return <ul aria-label={label}>{children}</ul>
}

interface ChoiceProps {
  kind: string
  name: string
  detail: string
  /**
   * Anything falsy leaves the place empty, which lets callers pass the result of a condition
   * directly.
   */
  state?: ReactNode
  isCurrent?: boolean
  isDisabled: boolean
  onChoose: () => void
}

/**
 * One row for all three sources. False for `isCurrent` becomes undefined, so the attribute is left
 * out rather than written as "false".
 */
function Choice({ kind, name, detail, state, isCurrent, isDisabled, onChoose }: ChoiceProps) {
  return (
    <li>
      <button
        type="button"
        className="row"
        aria-current={isCurrent || undefined}
        disabled={isDisabled}
        onClick={onChoose}
      >
        <AgentKindIcon kind={kind} />
        <span className="browser-agent-name">
          <span>{name}</span>
          <small title={detail}>{detail}</small>
        </span>
        {state && <small>{state}</small>}
      </button>
    </li>
  )
}
