import { DEFAULT_LANGUAGE, type LanguageCode } from '../../../domain/localization/languages'
import { t } from '../../../locales/i18n'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { showErrorToast } from '../toasts/show-toast'

/** Finds out whether this installation still has to be asked for its language. */
export async function loadLanguageOnboarding(): Promise<void> {
  try {
    shell.setState({ languageOnboarding: await quilfen.getLanguageOnboarding() })
  } catch (failure) {
    showErrorToast(t('language.errors.load'), failure)
    shell.setState({ languageOnboarding: { pending: false, suggested: DEFAULT_LANGUAGE } })
  }
}

/** Answers the question for good. After a failure it stays open. */
export async function chooseLanguage(code: LanguageCode): Promise<void> {
  try {
    const { language } = await quilfen.chooseLanguage(code)
    shell.setState(({ preferences }) => ({
      preferences: { ...preferences, language },
      languageOnboarding: { pending: false, suggested: code },
    }))
  } catch (failure) {
    showErrorToast(t('language.errors.save'), failure)
  }
}

/** Ends when the question needs no answer any more. */
export async function languageChosen(): Promise<void> {
  if (isAnswered(shell.getState())) return
  await new Promise<void>(resolve => {
    const unsubscribe = shell.subscribe(state => {
      if (!isAnswered(state)) return
      unsubscribe()
      resolve()
    })
  })
}

function isAnswered({ languageOnboarding }: ShellState): boolean {
  return languageOnboarding?.pending === false
}
