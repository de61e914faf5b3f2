/*
 * Lists past conversations for a chosen scope and keeps the list fresh while it is on screen. The
 * scope and the shell state together give a key, the key picks a listing from the shared history
 * store, and the limit decides how much of it is drawn. A new key starts following afresh: the
 * limit goes back to one page, a first load runs, and quieter reads follow on a timer and whenever
 * the user moves or a conversation starts or ends. Unmounting stops both.
 */
import { LoaderCircle } from 'lucide-react'
import { useEffect } from 'react'
import { shallow } from 'zustand/vanilla/shallow'
import { agentsInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import { inspectedWorktree } from '../../../model/folders/repository'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'
import { ConversationRow } from './conversation-row'
import {
  conversationId,
  FILE_SIDEBAR_HISTORY_PAGE_SIZE,
  historyKey,
  loadHistory,
  loadMoreHistory,
  MOST_LISTED_CONVERSATIONS,
  pastConversations,
  readHistory,
  type SidebarScope,
  shownScope,
} from './history-store'
import { OwnershipDialog } from './ownership-dialog'
import './conversation-list.css'

const READ_EVERY_MS = 5000

const EMPTY_LINES = {
  workspace: 'files.sidebar.history.emptyWorkspace',
  repository: 'files.sidebar.history.emptyRepository',
  worktree: 'files.sidebar.history.emptyWorktree',
} as const

/** The conversations of the workspace, of its repository or of the inspected worktree. */
export function ConversationList() {
  const { t } = useTranslator()
  const { scope: chosenScope, limit, listings, isLoading, error } = pastConversations.use(state => state)
  // The shown scope can differ from the chosen one, so the select, the rows and the empty note use
  // this value, while the store keeps the choice.
  const scope = useShell(state => shownScope(state, chosenScope))
  const key = useShell(state => historyKey(state, chosenScope))
  const workspaceId = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId)
  const hasWorktree = useShell(state => inspectedWorktree(state) !== null)
  // Undefined both without a key and before the first read. Only the second case shows the
  // spinner; without a key the empty note appears.
  const listing = key ? listings.get(key) : undefined
  const entries = listing?.entries.slice(0, limit) ?? []
  // There may be more in the loaded listing or still with the service. With a limit of 20 and 35
  // loaded entries the button shows even if `listing.hasMore` is false, because 15 are hidden. At
  // `MOST_LISTED_CONVERSATIONS` it goes away in either case.
  const hasMore =
    listing && limit < MOST_LISTED_CONVERSATIONS && (listing.hasMore || listing.entries.length > limit)
  // The worktree scope is offered only while a worktree is inspected.
  const scopes = (['workspace', 'repository', 'worktree'] as const)
    .filter(value => hasWorktree || value !== 'worktree')
    .map(value => ({ value, label: t(`files.sidebar.history.scopes.${value}`) }))
  const count = t('files.sidebar.history.count', { count: entries.length })

  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another list
  useEffect(followHistory, [key])

  return (
    <div className="sidebar-list">
      <div className="conversation-toolbar">
        <AppSelect
          ariaLabel={t('files.sidebar.history.scope')}
          options={scopes}
          value={scope}
          onChange={chosen => pastConversations.setState({ scope: chosen })}
        />
        <small role="img" title={count} aria-label={count}>
          {entries.length}
        </small>
      </div>
      <div key={key} className="sidebar-list-rows conversation-rows">
        {workspaceId &&
          entries.map(entry => (
            <ConversationRow
              key={conversationId(entry)}
              entry={entry}
              scope={scope}
              workspaceId={workspaceId}
            />
          ))}
        {hasMore && (
          <button
            type="button"
            className="row conversation-more"
            disabled={isLoading}
            onClick={loadMoreHistory}
          >
            {t('files.sidebar.history.loadMore')}
          </button>
        )}
        {error ? (
          <p className="empty-note" role="alert">
            {error}
          </p>
        ) : key && !listing ? (
          <p className="empty-note conversation-finding appears-late">
            <LoaderCircle className="spinner" />
            {t('files.sidebar.history.finding')}
          </p>
        ) : (
          entries.length === 0 && <NoConversations scope={scope} hasWorkspace={workspaceId !== null} />
        )}
      </div>
      <OwnershipDialog />
    </div>
  )
}

function NoConversations({ scope, hasWorkspace }: { scope: SidebarScope; hasWorkspace: boolean }) {
  const { t } = useTranslator()
  // Only the workspace scope depends on a selected workspace, so only there does the note ask the
  // user to choose one.
  const needsWorkspace = scope === 'workspace' && !hasWorkspace

  return (
    <div className="empty-note">
      <h3>{t(needsWorkspace ? 'files.sidebar.history.selectWorkspace' : 'files.sidebar.history.empty')}</h3>
      <p>{t(needsWorkspace ? 'files.sidebar.history.chooseWorkspace' : EMPTY_LINES[scope])}</p>
    </div>
  )
}

/** Only the first read shows itself: the list must not flicker every few seconds. */
function followHistory(): () => void {
  // Another list starts at one page again, however far the former one had been extended. This
  // comes before the load, which belongs to the same list.
  pastConversations.setState({ limit: FILE_SIDEBAR_HISTORY_PAGE_SIZE })
  void loadHistory()
  const timer = setInterval(readHistory, READ_EVERY_MS)
  // `currentViewKey` builds a new array on each call, so it has to be compared by its elements; by
  // reference, every change in the shell would cause a read.
  const stop = shell.subscribe(currentViewKey, readHistory, { equalityFn: shallow })
  // React calls this before it follows another key and on unmount. Without it, timers and
  // subscriptions would pile up with each change of list.
  return () => {
    clearInterval(timer)
    stop()
  }
}

/** Changes when the user goes elsewhere, and when a conversation starts or ends anywhere. */
function currentViewKey({ connectionState, selectedSessionTabId, selectedPaneId, snapshot }: ShellState) {
  // The pairs are flattened because `shallow` looks only one level deep and would find nested
  // arrays different every time. Two agents give 3 + 4 = 7 elements. A change between two states
  // other than `EXITED` leaves them equal and causes no read.
  const agents = agentsInSnapshot(snapshot).flatMap(({ agent }) => [
    agent.sessionId,
    agent.state === 'EXITED',
  ])
  return [connectionState, selectedSessionTabId, selectedPaneId, ...agents]
}
