import { DEFAULT_LANGUAGE, type LanguageCode } from '../../../domain/localization/languages'
import { switchLanguage, t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { showErrorToast } from '../../model/toasts/show-toast'

/** Finds out whether this installation still has to be asked for its language. */
export async function loadLanguageOnboarding(): Promise<void> {
  try {
    const languageOnboarding = await quilfen.getLanguageOnboarding()
    // The question opens in the suggested language, not in English for a moment.
    if (languageOnboarding.pending) await switchLanguage(languageOnboarding.suggested)
    shell.setState({ languageOnboarding })
  } catch (failure) {
    showErrorToast(t('language.errors.load'), failure)
    shell.setState({ languageOnboarding: { pending: false, suggested: DEFAULT_LANGUAGE } })
  }
}

/** Another window may have answered the question. */
export function followLanguageAnswer(): void {
  quilfen.onAppPreferencesChanged(() => {
    if (shell.getState().languageOnboarding?.pending) void loadLanguageOnboarding()
  })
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
export function languageChosen(): Promise<void> {
  return stateReached(({ languageOnboarding }) => languageOnboarding?.pending === false)
}
