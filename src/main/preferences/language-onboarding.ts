import { isLanguageCode } from '../../domain/localization/languages'
import { matchPreferredLanguage } from '../../domain/localization/preferred-language'
import type { AppPreferences } from '../../domain/preferences/app-preferences'
import { type LanguageOnboarding, resolveLanguageSelection } from '../../domain/preferences/onboarding'
import { AVAILABLE_LANGUAGE_CODES, loadCatalog } from '../../locales/i18n'
import { computer } from '../../shell/application'
import { applyLanguage, broadcastAppPreferences } from './apply-preferences'
import type { AppOnboardingStore } from './onboarding-store'
import type { AppPreferenceStore } from './preference-store'

/**
 * Decides whether this installation is asked for its language, and puts the stored one into effect. The
 * first step of a start: a preference file written earlier would hide the question for good.
 */
export async function prepareLanguage(
  preferences: AppPreferenceStore,
  onboarding: AppOnboardingStore,
): Promise<void> {
  const state = onboarding.read()
  const languageSelection = resolveLanguageSelection(state, preferences.exists())
  if (languageSelection !== state.languageSelection) {
    try {
      onboarding.update({ languageSelection })
    } catch (error) {
      // The answer could not be kept either. The client starts in English, and the next start decides.
      console.error('Language decision could not be saved', error)
    }
  }
  const { language } = preferences.read()
  await loadCatalog(language)
  applyLanguage(language)
}

export function languageOnboarding(onboarding: AppOnboardingStore): LanguageOnboarding {
  return {
    pending: onboarding.read().languageSelection === 'pending',
    suggested: matchPreferredLanguage(computer.languages, AVAILABLE_LANGUAGE_CODES),
  }
}

export async function chooseLanguage(
  preferences: AppPreferenceStore,
  onboarding: AppOnboardingStore,
  code: unknown,
): Promise<AppPreferences> {
  if (!isLanguageCode(code)) throw new Error('Language is invalid.')
  const stored = preferences.write({ ...preferences.read(), language: code })
  onboarding.update({ languageSelection: 'completed' })
  await broadcastAppPreferences(stored)
  return stored
}
