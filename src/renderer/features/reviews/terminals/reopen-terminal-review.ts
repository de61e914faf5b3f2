/*
 * Gives a review connection a new terminal in place of its old one. Once the connection is checked
 * against the shown snapshot, a tab is created, put into the snapshot and given the stored
 * command. The stored connection then points at the new pane, and a notice is queued for the
 * owning agent. All of this runs inside holdTyping. The user may switch machines during any await,
 * so the machine is asked about again after them.
 */
import { quoted } from '../../../../domain/prompts/quoted'
import { initialCommand, type TerminalReviewConnection } from '../../../../domain/reviews/terminal-review'
import { upsertSessionTab } from '../../../../domain/workspaces/snapshot-edits'
import {
  findPaneInSnapshot,
  findTabInSnapshot,
  findWorkspaceInSnapshot,
} from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { typeIntoPane } from '../../../model/leases/tab-control'
import { dropTypedOn, holdTyping } from '../../../model/selection/hold-typing'
import { watchPresses } from '../../../model/selection/leaf-keyboard'
import { revealPane } from '../../../model/selection/select-terminals'
import { machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { applySnapshotChange } from '../../../model/state/snapshot'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { addPrompt } from '../../prompts/prompt-queue'
import { changeTerminalReview } from './terminal-reviews'

/** Opens the terminal of a review anew, with the same command, and tells its agent. Failures are shown. */
export function reopenTerminalReview(connection: TerminalReviewConnection): Promise<void> {
  return holdTyping(() => reopen(connection))
}

async function reopen(connection: TerminalReviewConnection): Promise<void> {
  const state = shell.getState()
  const { id, workspaceId, ownerSessionTabId, ownerPaneId, ownerAgentId } = connection
  // A stored connection can outlive its agent. A pane that is gone, empty or now holds an agent
  // with another id ends the work here, without an error.
  const agent = findPaneInSnapshot(state.snapshot, ownerPaneId)?.pane.agent
  const workspace = findWorkspaceInSnapshot(state.snapshot, workspaceId)
  if (connection.machineId !== machineId(state) || agent?.id !== ownerAgentId || !workspace) return
  // Both watches begin before the first await, so that they cover the whole wait.
  const isOnSameMachine = stillShown('machine')
  const isAwaited = watchPresses()
  try {
    const ownerTab = findTabInSnapshot(state.snapshot, ownerSessionTabId)?.tab
    const tab = await quilfen.createSessionTab(workspaceId, ownerTab?.workingDirectory || workspace.rootPath)
    const pane = tab.panes[0]
    if (!pane) throw new Error('The reopened terminal review has no pane.')
    // The new tab belongs to the machine it was created on and must not enter the snapshot of
    // another.
    if (!isOnSameMachine()) return
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    const command = initialCommand(connection)
    if (command !== '') await typeIntoPane(tab.id, pane.id, `${command}\n`)
    // This comes before the next machine check on purpose: the store holds the connections of all
    // machines, so the new pane is recorded even if the user has switched away.
    changeTerminalReview(id, { reviewSessionTabId: tab.id, reviewPaneId: pane.id })
    if (!isOnSameMachine()) return
    if (isAwaited()) revealPane(pane.id)
    const notice = [
      'Quillfen terminal review reopened',
      `Terminal pane: ${pane.id}`,
      command === ''
        ? 'The terminal was reopened without an initial command.'
        : `Command: ${quoted(command)}`,
    ]
    addPrompt(agent, notice.join('\n'))
  } catch (failure) {
    dropTypedOn()
    if (isOnSameMachine()) showErrorToast(t('app.errors.reopenTerminalReview'), failure)
  }
}
