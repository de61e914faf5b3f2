/*
 * Carries out what a user can do with a listed conversation: resume it, unlink it from its
 * workspace or delete it. Each action asks the service first and then edits the loaded listings in
 * place, so the rows change without waiting for the next read. Resuming and deleting also record
 * an activity under the conversation's id, which rows show and which keeps a second action from
 * starting. Unlinking and deleting invalidate the cached history, so that later reads don't bring
 * back the former state.
 */
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { t } from '../../../../locales/i18n'
import { isCalm } from '../../../kit/look/calm'
import { askToConfirm, explainedQuestion } from '../../../model/dialogs/ask-to-confirm'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { resumeAgentInWorkspace } from '../launch/start-agent'
import { invalidateAgentHistory } from './agent-history'
import { conversationId, pastConversations } from './history-store'

const VANISH_MS = 190

export async function resumeConversation(entry: AgentHistoryEntry, workspaceId: string): Promise<void> {
  if (isBusy(entry)) return
  // Read before the wait, since the selection may have changed by the time the resume is done.
  const isIntoSelected = workspaceId === shell.getState().selectedWorkspaceId
  mark(entry, 'resuming')
  // A failure has been shown already.
  const activeSessionTabId = await resumeAgentInWorkspace(entry, workspaceId).catch(() => null)
  // Comes before the check for failure, so a failed resume doesn't leave the row busy.
  unmark(entry)
  if (activeSessionTabId === null) return
  changeListed(entry, listed => [
    { ...listed, workspaceId, activeWorkspaceId: workspaceId, activeSessionTabId },
  ])
  // The resumed conversation now belongs to the selected workspace, so its list is the one to
  // show.
  if (isIntoSelected) pastConversations.setState({ scope: 'workspace' })
}

/** The conversation stays in the repository's history. */
export async function removeConversation(entry: AgentHistoryEntry, workspaceId: string): Promise<void> {
  // An open conversation has to be closed first; the toast takes the place of the question.
  if (entry.activeSessionTabId) return warnOfOpenTab(t('files.sidebar.history.removeBlocked'))
  const question = explainedQuestion(t('files.sidebar.history.confirmRemove'))
  if (!(await askToConfirm({ ...question, action: t('common.actions.remove') }))) return
  try {
    await quilfen.unlinkAgentSession(workspaceId, entry.provider, entry.sessionId)
    invalidateAgentHistory(workspaceId)
    // An empty `workspaceId` means that no workspace owns the conversation. Its row then loses the
    // remove button, and opening it no longer asks about ownership.
    changeListed(entry, listed => [{ ...listed, workspaceId: '' }])
  } catch (failure) {
    showErrorToast(t('app.errors.removeAgentSession'), failure)
  }
}

export async function deleteConversation(entry: AgentHistoryEntry, workspaceId: string): Promise<void> {
  if (entry.activeSessionTabId) return warnOfOpenTab(t('files.sidebar.history.deleteBlocked'))
  const question = explainedQuestion(t('files.sidebar.history.confirmDelete'))
  if (isBusy(entry) || !(await askToConfirm({ ...question, action: t('common.actions.delete') }))) return
  mark(entry, 'deleting')
  try {
    await quilfen.deleteAgentHistory(workspaceId, entry.provider, entry.sessionId, entry.worktreePath)
    invalidateAgentHistory(workspaceId)
    // The row has to stay listed while it fades, so the entry is taken out only after the 190 ms.
    // In calm mode there is no such wait.
    mark(entry, 'vanishing')
    if (!isCalm()) {
      await new Promise(resolve => setTimeout(resolve, VANISH_MS))
    }
    changeListed(entry, () => [])
  } catch (failure) {
    showErrorToast(t('app.errors.deleteAgentHistory'), failure)
  }
  // Reached after success and failure alike, so a conversation that couldn't be deleted can be
  // used again.
  unmark(entry)
}

function warnOfOpenTab(detail: string): void {
  showToast({ tone: 'warning', title: t('files.sidebar.history.closeTabFirst'), detail })
}

function isBusy(entry: AgentHistoryEntry): boolean {
  return pastConversations.getState().activities.has(conversationId(entry))
}

function mark(entry: AgentHistoryEntry, activity: 'resuming' | 'deleting' | 'vanishing'): void {
  // A new map each time: subscribers compare by reference and wouldn't notice a change made inside
  // the old one.
  pastConversations.setState(({ activities }) => ({
    activities: new Map(activities).set(conversationId(entry), activity),
  }))
}

function unmark(entry: AgentHistoryEntry): void {
  const activities = new Map(pastConversations.getState().activities)
  activities.delete(conversationId(entry))
  pastConversations.setState({ activities })
}

/** Puts what `change` answers in the conversation's place, in every listing. */
function changeListed(
  entry: AgentHistoryEntry,
  change: (listed: AgentHistoryEntry) => AgentHistoryEntry[],
): void {
  const id = conversationId(entry)
  // A conversation can stand in several listings at once, such as those of its workspace and its
  // repository. `flatMap` lets `change` replace or drop it: with a, b and c listed, answering an
  // empty array for b leaves a and c.
  const changed = [...pastConversations.getState().listings].map(([key, listing]) => {
    const entries = listing.entries.flatMap(listed =>
      conversationId(listed) === id ? change(listed) : listed,
    )
    return [key, { ...listing, entries }] as const
  })
  pastConversations.setState({ listings: new Map(changed) })
}
