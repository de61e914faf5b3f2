/*
 * Asks before a workflow is deleted. It deletes nothing itself and keeps no state: submitting
 * calls onDelete, while cancelling or pressing outside calls onClose, and the owner decides when
 * the dialog goes away.
 */
import { Dialog } from '../../../kit/dialogs/dialog'
import { useTranslator } from '../../../kit/localization/use-translator'

interface WorkflowDeleteDialogProps {
  name: string
  /**
   * Bars only the delete button; the dialog can still be closed meanwhile.
   */
  busy: boolean
  onDelete: () => void
  onClose: () => void
}

export function WorkflowDeleteDialog({ name, busy, onDelete, onClose }: WorkflowDeleteDialogProps) {
  const { t } = useTranslator()

  return (
    <Dialog
      role="alertdialog"
      title={t('workflows.pane.deleteTitle', { name })}
      explanation={t('workflows.pane.deleteBody')}
      onSubmit={onDelete}
      onClose={onClose}
      closesOnOutsidePress
      footer={
        <>
          <button type="button" className="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="button danger-button" disabled={busy}>
            {t('common.actions.delete')}
          </button>
        </>
      }
    />
  )
}
