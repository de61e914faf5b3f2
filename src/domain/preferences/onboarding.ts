import type { LanguageCode } from '../localization/languages'
import { fieldsOf } from '../plain-record'

/** What this installation was asked and shown at its first start. */
export interface OnboardingState {
  /** Null until the first start has decided whether to ask for the language. */
  languageSelection: 'pending' | 'completed' | null
  macOSAppDataAccessPromptDismissed: boolean
  productGuideCompleted: boolean
  browserGuideCompleted: boolean
}

/** What the first-run language picker needs to know. */
export interface LanguageOnboarding {
  pending: boolean
  suggested: LanguageCode
}

/** Reads a stored record. Whatever it lacks or has in another form counts as not done yet. */
export function onboardingStateFrom(value: unknown): OnboardingState {
  const stored = fieldsOf(value)
  const { languageSelection } = stored
  return {
    languageSelection:
      languageSelection === 'pending' || languageSelection === 'completed' ? languageSelection : null,
    macOSAppDataAccessPromptDismissed: stored.macOSAppDataAccessPromptDismissed === true,
    productGuideCompleted: stored.productGuideCompleted === true,
    browserGuideCompleted: stored.browserGuideCompleted === true,
  }
}

/** Only a new installation is asked for its language. One with signs of earlier use keeps the language it has. */
export function resolveLanguageSelection(
  state: OnboardingState,
  preferencesFileExists: boolean,
): 'pending' | 'completed' {
  if (state.languageSelection) return state.languageSelection
  const isExistingInstall =
    preferencesFileExists ||
    state.macOSAppDataAccessPromptDismissed ||
    state.productGuideCompleted ||
    state.browserGuideCompleted
  return isExistingInstall ? 'completed' : 'pending'
}
