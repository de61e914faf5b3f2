import type { preferenceChannels } from '../../domain/channels/preference-channels'
import type { AppWindow } from '../../shell/app-window'
import type { Caller } from '../../shell/channel'
import type { RequestHandlers } from '../hub/answer-requests'
import { broadcastAppPreferences } from './apply-preferences'
import { chooseLanguage, languageOnboarding } from './language-onboarding'
import type { AppOnboardingStore } from './onboarding-store'
import type { AppPreferenceStore } from './preference-store'

/** The answers to what pages ask about preferences, the language and the first start. */
export function preferenceRequests(preferences: AppPreferenceStore, onboarding: AppOnboardingStore) {
  let guidedWindow: AppWindow | undefined
  return {
    getAppPreferences: () => preferences.read(),
    setAppPreferences: async (_from: Caller, changes: unknown) => {
      const stored = preferences.change(changes)
      await broadcastAppPreferences(stored)
      return stored
    },
    getLanguageOnboarding: () => languageOnboarding(onboarding),
    chooseLanguage: (_from: Caller, code: unknown) => chooseLanguage(preferences, onboarding, code),
    // No lock of the pages: Chromium refuses to call back into one that is just opening a panel.
    claimProductGuide: ({ window }: Caller) => {
      if (onboarding.read().productGuideCompleted) return false
      if (!guidedWindow?.state.open) guidedWindow = window
      return guidedWindow === window
    },
    completeProductGuide: () => onboarding.update({ productGuideCompleted: true }),
    isBrowserGuideCompleted: () => onboarding.read().browserGuideCompleted,
    completeBrowserGuide: () => onboarding.update({ browserGuideCompleted: true }),
    isLocalAppDataAccessPromptDismissed: () => onboarding.read().macOSAppDataAccessPromptDismissed,
    dismissLocalAppDataAccessPrompt: () => onboarding.update({ macOSAppDataAccessPromptDismissed: true }),
  } satisfies RequestHandlers<typeof preferenceChannels>
}
