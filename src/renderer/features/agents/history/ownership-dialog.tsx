/*
 * Asks what to do when a conversation belongs to another workspace than the one it was requested
 * in. The question sits in a popup slot, and the dialog is rendered from whatever that slot holds.
 * Cancelling just empties the slot; the other two buttons empty it and resume the conversation,
 * either with its owner or in the requesting workspace, which is the default on submit.
 */
import { Folder } from 'lucide-react'
import { useEffect } from 'react'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { findWorkspaceInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { Dialog } from '../../../kit/dialogs/dialog'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../../kit/localization/use-translator'
import { machinePopupSlot } from '../../../model/dialogs/popup-slot'
import { useShell } from '../../../model/state/shell-store'
import { resumeConversation } from './conversation-actions'
import './ownership-dialog.css'

interface OwnershipQuestion {
  entry: AgentHistoryEntry
  /** Where the user has asked for it. */
  workspaceId: string
}

export const ownershipQuestion = machinePopupSlot<OwnershipQuestion>()

/** Asks where a conversation of another workspace is to go on. */
export function OwnershipDialog() {
  const question = ownershipQuestion.use()
  // Closes the question on unmount, so that it does not wait in the slot and reappear when the
  // component is mounted again.
  useEffect(() => ownershipQuestion.close, [])
  return question && <OpenOwnershipDialog {...question} />
}

function OpenOwnershipDialog({ entry, workspaceId }: OwnershipQuestion) {
  const { t } = useTranslator()
  const primary = useInitialFocus<HTMLButtonElement>()
  // The owner may be absent from the snapshot; the dialog then shows a general label in place of a
  // name.
  const owner = useShell(({ snapshot }) => findWorkspaceInSnapshot(snapshot, entry.workspaceId))
  // Live means active in the very workspace that owns it. This picks the explanation and adds the
  // "open now" mark.
  const isLive = entry.activeWorkspaceId === entry.workspaceId
  // The slot is emptied first and the resuming is not awaited, so nothing about its outcome can
  // appear in this dialog.
  const resumeIn = (targetId: string) => {
    ownershipQuestion.close()
    void resumeConversation(entry, targetId)
  }

  return (
    <Dialog
      icon={<p className="dialog-eyebrow">{t('files.sidebar.ownership.eyebrow')}</p>}
      title={t('files.sidebar.ownership.title')}
      explanation={t(isLive ? 'files.sidebar.ownership.bodyLive' : 'files.sidebar.ownership.bodyNew')}
      closesOnOutsidePress
      onClose={ownershipQuestion.close}
      onSubmit={() => resumeIn(workspaceId)}
      footer={
        <>
          <button type="button" className="button" onClick={ownershipQuestion.close}>
            {t('common.actions.cancel')}
          </button>
          <button type="button" className="button" onClick={() => resumeIn(entry.workspaceId)}>
            {t('files.sidebar.ownership.goToOwner')}
          </button>
          <button ref={primary} type="submit" className="primary-button">
            {t('files.sidebar.ownership.moveHere')}
          </button>
        </>
      }
    >
      <p className="ownership-owner">
        <Folder />
        <strong>{owner ? workspaceName(owner) : t('files.sidebar.ownership.anotherWorkspace')}</strong>
        <small>{t('files.sidebar.ownership.currentOwner')}</small>
        {isLive && <small className="is-live">{t('files.sidebar.ownership.openNow')}</small>}
      </p>
    </Dialog>
  )
}
