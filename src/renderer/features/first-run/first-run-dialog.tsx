/*
 * Picks the dialog for the one question that is due, or renders nothing. No order is kept here: an
 * answer changes the stores, useFirstRunQuestion works out the next question from them, and the
 * dialog changes with it.
 */
import { useShell } from '../../model/state/shell-store'
import { LanguagePicker } from '../language/language-picker'
import { chooseLanguage } from '../language/language-question'
import { AlarmPrompt } from './alarm-prompt'
import { FileAccessPrompt } from './file-access-prompt'
import { useFirstRunQuestion } from './first-run-question'
import { UsageDataPrompt } from './usage-data-prompt'

/** Asks a new user what has to be known, one question after the other. */
export function FirstRunDialog() {
  const question = useFirstRunQuestion()
  const suggestedLanguage = useShell(({ languageOnboarding }) => languageOnboarding?.suggested)

  switch (question) {
    case null:
      return null
    case 'language':
      // Without a suggestion in the shell state, nothing is drawn.
      return suggestedLanguage && <LanguagePicker suggested={suggestedLanguage} onChoose={chooseLanguage} />
    case 'usage-data':
      return <UsageDataPrompt />
    case 'alarms':
      return <AlarmPrompt />
    case 'file-access':
      return <FileAccessPrompt />
  }
}
