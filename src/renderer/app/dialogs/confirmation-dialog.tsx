/*
 * Draws the confirmation in the shell store and sends the user's choice to `answerConfirmation`,
 * which clears it there and settles the promise that the asker waits on. The dialog holds no open
 * state: it goes away because the store is cleared.
 */
import { useTranslator } from '../../localization/use-translator'
import type { Confirmation } from '../state/shell-state'
import { useShell } from '../state/shell-store'
import { answerConfirmation } from './ask-to-confirm'
import { Dialog } from './dialog'
import { useInitialFocus } from './use-initial-focus'

/** Shows the open question of `askToConfirm`. */
export function ConfirmationDialog() {
  const confirmation = useShell(state => state.confirmation)
  // The inner component mounts only with a question, so its focus hook starts when there is a
  // button to focus.
  return confirmation && <OpenConfirmation {...confirmation} />
}

function OpenConfirmation({ title, question, action }: Confirmation) {
  const { t } = useTranslator()
  // `showModal` by itself would give the keyboard to the first control, which here is the cancel
  // button.
  const actionButton = useInitialFocus<HTMLButtonElement>()

  // Each way out has to answer, or the asker would wait on. Escape counts as no.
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
