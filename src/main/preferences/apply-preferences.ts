import { preferencePushes } from '../../domain/channels/preference-channels'
import type { LanguageCode } from '../../domain/localization/languages'
import type { AppPreferences } from '../../domain/preferences/app-preferences'
import { i18n, loadCatalog, setLanguage } from '../../locales/i18n'
import { preset } from '../../shell/channel'
import { createEvent } from '../../shell/subscription'
import { setScheme, windows } from '../../shell/windows'
import { takeCommandKeys } from '../windows/command-keys'
import { pushToWindows } from '../windows/push-to-windows'

const stored = createEvent<AppPreferences>()

/** Follows every record that is stored, before the windows hear of it. */
export const preferencesStored = stored.on

/** What the shell does for all windows, those to come included. */
export function applyPreferences(preferences: AppPreferences): void {
  setScheme(preferences.colorTheme)
  takeCommandKeys(preferences.keybindings)
  preset({ preferences })
}

/**
 * Puts a stored record into effect in every window. Pages hear of a new language before the record. While its
 * texts load, a newer record may take its place.
 */
export async function broadcastAppPreferences(preferences: AppPreferences): Promise<void> {
  newest = preferences
  applyPreferences(preferences)
  stored.emit(preferences)
  for (const window of windows('main')) window.scale(preferences.appScale)
  await loadCatalog(preferences.language)
  if (preferences !== newest) return
  applyLanguage(preferences.language)
  pushToWindows(preferencePushes.onAppPreferencesChanged, preferences)
}

let newest: AppPreferences | undefined

/** Makes it, once its texts are loaded, the language of the core, of every open window and of every page that loads from now on. */
export function applyLanguage(code: LanguageCode): void {
  const previous = i18n.language
  setLanguage(code)
  preset({ language: i18n.language })
  if (i18n.language !== previous) pushToWindows(preferencePushes.onLanguageChanged, i18n.language)
}
