/*
 * Asks before a plug-in, a skill or a single file is deleted, and shows the path concerned. The
 * parent renders it while the store holds a `deletion`, so both answers go through `browsing` and
 * nothing is closed from here. While the store is busy the buttons are disabled and the dialog
 * cannot be dismissed. An error from the store appears below the path.
 */
import { TriangleAlert } from 'lucide-react'
import { createPortal } from 'react-dom'
import { useStore } from 'zustand'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { Deletion, ResourceBrowsing } from './resource-browsing'

interface DeleteConfirmationProps {
  deletion: Deletion
  browsing: ResourceBrowsing
}

export function DeleteConfirmation({ deletion, browsing }: DeleteConfirmationProps) {
  const { t } = useTranslator()
  const { isBusy, error } = useStore(browsing.store)
  // Goes to the cancel button, so that the initial focus is not on the one that deletes.
  const cancelButton = useInitialFocus<HTMLButtonElement>()
  const { kind, label, path } = deletion
  // The arrow keeps `browsing` as the receiver and does not hand on the click event.
  const keep = () => browsing.keep()
  // A kind of 'file' shares the title and the label with 'skill'.
  const action =
    kind === 'plugin' ? t('agents.resources.confirm.deletePlugin') : t('agents.resources.confirm.deleteSkill')
  // Typed by use: `explanations[kind]` needs an entry for each kind, so 'file' is listed although
  // it has no explanation.
  const explanations = {
    plugin: t('agents.resources.confirm.pluginDetail', { name: label }),
    skill: t('agents.resources.confirm.skillDetail'),
    file: undefined,
  }

  // Outside the form of the dialog that it covers.
  return createPortal(
    <Dialog
      role="alertdialog"
      icon={<TriangleAlert />}
      title={
        kind === 'plugin'
          ? t('agents.resources.confirm.pluginTitle')
          : t('agents.resources.confirm.skillTitle')
      }
      explanation={explanations[kind]}
      closesOnOutsidePress
      onClose={isBusy ? undefined : keep}
      footer={
        <>
          <button ref={cancelButton} type="button" className="button" disabled={isBusy} onClick={keep}>
            {t('common.actions.cancel')}
          </button>
          <button
            type="button"
            className="button danger-button"
            disabled={isBusy}
            onClick={() => browsing.delete(deletion)}
          >
            {isBusy ? t('agents.resources.confirm.deleting') : action}
          </button>
        </>
      }
    >
      <p className="code-block">
        <code>{withUnseenShown(path)}</code>
      </p>
      <ModalError text={error} />
    </Dialog>,
    document.body,
  )
}
