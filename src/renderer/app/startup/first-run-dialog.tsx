import { LanguagePicker } from '../language/language-picker'
import { chooseLanguage } from '../language/language-question'
import { useShell } from '../state/shell-store'

/** Decides which question of the first start is in front: one at a time, the language before all others. */
export function FirstRunDialog() {
  const languageQuestion = useShell(({ languageOnboarding }) => languageOnboarding)

  if (languageQuestion?.pending) {
    return <LanguagePicker suggested={languageQuestion.suggested} onChoose={chooseLanguage} />
  }
  return null
}
