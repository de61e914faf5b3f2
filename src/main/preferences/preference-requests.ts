import type { preferenceChannels } from '../../domain/channels/preference-channels'
import type { Caller } from '../../shell/channel'
import type { RequestHandlers } from '../hub/answer-requests'
import { broadcastAppPreferences } from './apply-preferences'
import { chooseLanguage, languageOnboarding } from './language-onboarding'
import type { AppOnboardingStore } from './onboarding-store'
import type { AppPreferenceStore } from './preference-store'

/** The answers to what pages ask about preferences, the language and the first start. */
export function preferenceRequests(preferences: AppPreferenceStore, onboarding: AppOnboardingStore) {
  return {
    getAppPreferences: () => preferences.read(),
    setAppPreferences: async (_from: Caller, changes: unknown) => {
      const stored = preferences.change(changes)
      await broadcastAppPreferences(stored)
      return stored
    },
    getLanguageOnboarding: () => languageOnboarding(onboarding),
    chooseLanguage: (_from: Caller, code: unknown) => chooseLanguage(preferences, onboarding, code),
    isProductGuideCompleted: () => onboarding.read().productGuideCompleted,
    completeProductGuide: () => onboarding.update({ productGuideCompleted: true }),
    isBrowserGuideCompleted: () => onboarding.read().browserGuideCompleted,
    completeBrowserGuide: () => onboarding.update({ browserGuideCompleted: true }),
    isLocalAppDataAccessPromptDismissed: () => onboarding.read().macOSAppDataAccessPromptDismissed,
    dismissLocalAppDataAccessPrompt: () => onboarding.update({ macOSAppDataAccessPromptDismissed: true }),
  } satisfies RequestHandlers<typeof preferenceChannels>
}
