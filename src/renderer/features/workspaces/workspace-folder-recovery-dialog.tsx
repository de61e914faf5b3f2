/*
 * Puts the question of a missing folder to the user and passes the answer on through three
 * callbacks. It neither changes the workspace nor closes itself, so the owner has to do both.
 */
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'

interface WorkspaceFolderRecoveryDialogProps {
  workspace: Workspace
  onReassign: () => void
  /**
   * Called straight from the button's click, without a further question here.
   */
  onDelete: () => void
  onCancel: () => void
}

/** Tells that a workspace's folder is gone, and asks what is to become of the workspace. */
export function WorkspaceFolderRecoveryDialog({
  workspace,
  onReassign,
  onDelete,
  onCancel,
}: WorkspaceFolderRecoveryDialogProps) {
  const { t } = useTranslator()
  // Goes to the submit button, which stands last in the footer. Otherwise the keyboard would begin
  // at the first control, the one that puts the matter off.
  const chooseButton = useInitialFocus<HTMLButtonElement>()

  // Closing on an outside press and submitting by shortcut are both left off, so a stray press
  // does not answer the question. Escape counts as "later".
  return (
    <Dialog
      role="alertdialog"
      title={t('shell.workspaceFolder.recovery.title')}
      explanation={
        <TranslatedText
          i18nKey="shell.workspaceFolder.recovery.detail"
          values={{ name: workspace.label }}
          components={{ strong: <strong /> }}
        />
      }
      onSubmit={onReassign}
      onClose={onCancel}
      footer={
        <>
          <button type="button" className="button" onClick={onCancel}>
            {t('common.actions.later')}
          </button>
          <button type="button" className="button danger-button" onClick={onDelete}>
            {t('shell.workspaceFolder.recovery.delete')}
          </button>
          <button ref={chooseButton} type="submit" className="primary-button">
            {t('shell.workspaceFolder.recovery.choose')}
          </button>
        </>
      }
    >
      <pre className="code-block">{workspace.rootPath}</pre>
    </Dialog>
  )
}
