/*
 * Draws the question that `openConfirmation` holds and reports the choice through
 * `answerConfirmation`. Submitting the dialog answers true, while the first button and closing the
 * dialog both answer false. The component keeps no state of its own, so the question stays until
 * the model takes it away.
 */
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import type { Confirmation } from '../../model/dialogs/ask-to-confirm'
import { answerConfirmation, openConfirmation } from '../../model/dialogs/ask-to-confirm'

/** Shows the open question of `askToConfirm`. Its first button, which has the keyboard, keeps everything. */
export function ConfirmationDialog() {
  const confirmation = openConfirmation.use()
  return confirmation && <OpenConfirmation {...confirmation} />
}

/**
 * `refusal` is optional: without it the first button carries the common word for cancel.
 */
function OpenConfirmation({ title, question, action, refusal }: Confirmation) {
  const { t } = useTranslator()

  return (
    <Dialog
      role="alertdialog"
      title={title}
      explanation={question}
      onSubmit={() => answerConfirmation(true)}
      onClose={() => answerConfirmation(false)}
      footer={
        <>
          <button type="button" className="button" onClick={() => answerConfirmation(false)}>
            {refusal ?? t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button">
            {action}
          </button>
        </>
      }
    />
  )
}
