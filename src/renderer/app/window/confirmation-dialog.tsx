import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import type { Confirmation } from '../../model/dialogs/ask-to-confirm'
import { answerConfirmation, openConfirmation } from '../../model/dialogs/ask-to-confirm'

/** Shows the open question of `askToConfirm`. */
export function ConfirmationDialog() {
  const confirmation = openConfirmation.use()
  return confirmation && <OpenConfirmation {...confirmation} />
}

function OpenConfirmation({ title, question, action, refusal, isUnexpected }: Confirmation) {
  const { t } = useTranslator()
  const firstButton = useInitialFocus<HTMLButtonElement>()

  return (
    <Dialog
      role="alertdialog"
      title={title}
      explanation={question}
      onSubmit={() => answerConfirmation(true)}
      onClose={() => answerConfirmation(false)}
      footer={
        <>
          <button
            ref={isUnexpected ? firstButton : undefined}
            type="button"
            className="button"
            onClick={() => answerConfirmation(false)}
          >
            {refusal ?? t('common.actions.cancel')}
          </button>
          <button ref={isUnexpected ? undefined : firstButton} type="submit" className="primary-button">
            {action}
          </button>
        </>
      }
    />
  )
}
