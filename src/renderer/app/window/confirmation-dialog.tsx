import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import { answerConfirmation } from '../../model/dialogs/ask-to-confirm'
import type { Confirmation } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'

/** Shows the open question of `askToConfirm`. */
export function ConfirmationDialog() {
  const confirmation = useShell(state => state.confirmation)
  return confirmation && <OpenConfirmation {...confirmation} />
}

function OpenConfirmation({ title, question, action }: Confirmation) {
  const { t } = useTranslator()
  const actionButton = useInitialFocus<HTMLButtonElement>()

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
            {t('common.actions.cancel')}
          </button>
          <button ref={actionButton} type="submit" className="primary-button">
            {action}
          </button>
        </>
      }
    />
  )
}
