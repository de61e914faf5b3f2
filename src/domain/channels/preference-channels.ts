import type { LanguageCode } from '../localization/languages'
import type { AppPreferences, PreferenceChanges } from '../preferences/app-preferences'
import type { LanguageOnboarding } from '../preferences/onboarding'
import { pushed, request } from './channel'

export const preferenceChannels = {
  getAppPreferences: request<() => AppPreferences>('preferences:get'),
  /** Changes the given ones alone, since another window may be changing others. */
  setAppPreferences: request<(changes: PreferenceChanges) => AppPreferences>('preferences:set'),
  getLanguageOnboarding: request<() => LanguageOnboarding>('language:onboarding'),
  chooseLanguage: request<(code: LanguageCode) => AppPreferences>('language:choose'),
  /** Whether the asking window is the one to show the tour of the product, which nobody has completed yet. */
  claimProductGuide: request<() => boolean>('onboarding:claim-product-guide'),
  completeProductGuide: request<() => void>('onboarding:complete-product-guide'),
  isBrowserGuideCompleted: request<() => boolean>('onboarding:is-browser-guide-completed'),
  completeBrowserGuide: request<() => void>('onboarding:complete-browser-guide'),
  isLocalAppDataAccessPromptDismissed: request<() => boolean>('privacy:is-app-data-prompt-dismissed'),
  dismissLocalAppDataAccessPrompt: request<() => void>('privacy:dismiss-app-data-prompt'),
}

export const preferencePushes = {
  onAppPreferencesChanged: pushed<AppPreferences>('preferences:changed'),
  onLanguageChanged: pushed<string>('i18n:language-changed'),
}
