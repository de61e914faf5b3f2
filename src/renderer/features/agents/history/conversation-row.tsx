/*
 * Draws one conversation of the list with its title, age, actions and hover preview. What the row
 * allows follows from three things: the activity recorded for the conversation, the tab it is open
 * in, and the workspace that owns it. Clicks go to the conversation actions, which write the
 * activity back to the store, and the row reads it from there. A conversation owned by another
 * workspace takes a detour through the ownership question before it is resumed.
 */
import { LoaderCircle, Trash2, X } from 'lucide-react'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { activeLocale } from '../../../../locales/i18n'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { formatRelativeTime } from '../../../kit/localization/format-relative-time'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { useHoverPreview } from '../../../kit/popups/use-hover-preview'
import { useShell } from '../../../model/state/shell-store'
import { AgentPreviewCard } from './agent-preview-card'
import { deleteConversation, removeConversation, resumeConversation } from './conversation-actions'
import { conversationId, pastConversations, type SidebarScope } from './history-store'
import { ownershipQuestion } from './ownership-dialog'

const WEEK_MS = 7 * 86_400_000

interface ConversationRowProps {
  entry: AgentHistoryEntry
  scope: SidebarScope
  /** The selected one. */
  workspaceId: string
}

export function ConversationRow({ entry, scope, workspaceId }: ConversationRowProps) {
  const { t } = useTranslator()
  const { anchor, hoverProps } = useHoverPreview()
  const { title, lastActiveAt, activeSessionTabId } = entry
  // Looked up by conversation id, so the activity shows even if the entry object has been replaced
  // by a newer read.
  const activity = pastConversations.use(({ activities }) => activities.get(conversationId(entry)))
  const isCurrent = useShell(({ selectedSessionTabId }) => selectedSessionTabId === activeSessionTabId)
  const isResuming = activity === 'resuming'
  // Both stages of a deletion block opening and deleting, since the row stays visible until its
  // fade is over.
  const isGoing = activity === 'deleting' || activity === 'vanishing'
  // The first match wins: a resume under way, then the selected tab, then what the entry says by
  // itself.
  const status = isResuming ? 'opening' : isCurrent ? 'current' : restingStatus(entry)
  const branch = entry.worktreeBranch || t('files.git.detached')

  const open = () => {
    // The button isn't disabled while resuming, only marked busy, so a second click is dropped
    // here.
    if (isResuming) return
    // An entry without a workspace has no owner to ask about and is resumed at once, as is one
    // that already belongs to the selected workspace.
    if (entry.workspaceId && entry.workspaceId !== workspaceId) ownershipQuestion.open({ entry, workspaceId })
    else void resumeConversation(entry, workspaceId)
  }

  // Removing is offered in the workspace scope and only for the workspace's own conversations,
  // deleting only in the repository scope. The delete button stays clickable while a tab is open:
  // its tooltip changes, and a click brings the warning from `deleteConversation`.
  return (
    <div
      className={classNames('row conversation-row', {
        'is-active': isCurrent,
        'is-vanishing': activity === 'vanishing',
      })}
      {...hoverProps}
    >
      <button
        type="button"
        className="conversation-open"
        aria-label={t('files.sidebar.history.entryLabel', { title, branch })}
        aria-busy={isResuming}
        disabled={!entry.resumeAvailable || isGoing}
        onClick={open}
      >
        <AgentKindIcon kind={entry.provider} />
        <span className="conversation-title">{title}</span>
        {isResuming ? (
          <small>
            <LoaderCircle className="spinner" />
            {t('files.sidebar.history.opening')}
          </small>
        ) : (
          <time dateTime={lastActiveAt}>{shortRelativeTime(lastActiveAt)}</time>
        )}
      </button>
      {scope === 'workspace' && entry.workspaceId === workspaceId && (
        <IconButton
          label={t('files.sidebar.history.removeEntry', { title })}
          title={t('files.sidebar.history.remove')}
          onClick={() => removeConversation(entry, workspaceId)}
        >
          <X />
        </IconButton>
      )}
      {scope === 'repository' && (
        <IconButton
          label={t('files.sidebar.history.deleteEntry', { title })}
          title={t(
            activeSessionTabId ? 'files.sidebar.history.deleteDisabled' : 'files.sidebar.history.delete',
          )}
          disabled={isGoing}
          onClick={() => deleteConversation(entry, workspaceId)}
        >
          <Trash2 />
        </IconButton>
      )}
      {anchor && (
        <AgentPreviewCard
          source="history"
          anchor={anchor}
          entry={entry}
          status={t(`files.sidebar.history.status.${status}`)}
        />
      )}
    </div>
  )
}

/**
 * An open tab outranks `resumeAvailable`: such a conversation is reported as open in another tab
 * even if it couldn't be resumed.
 */
function restingStatus({ activeSessionTabId, resumeAvailable }: AgentHistoryEntry) {
  if (activeSessionTabId) return 'otherTab'
  return resumeAvailable ? 'resume' : 'unavailable'
}

function shortRelativeTime(isoTime: string): string {
  const time = Date.parse(isoTime)
  // A missing or malformed time parses to NaN, which would otherwise fail the comparison below and
  // be formatted as an invalid date.
  if (Number.isNaN(time)) return '—'
  // Three days are 259,200,000 ms, less than the 604,800,000 of a week, so the age is relative.
  // Eight days, at 691,200,000 ms, give a month and day instead, as do exactly seven. The
  // formatter takes whole seconds, hence the division.
  if (Date.now() - time < WEEK_MS) return formatRelativeTime(Math.floor(time / 1000))
  return new Date(time).toLocaleDateString(activeLocale(), { month: 'short', day: 'numeric' })
}
