import { i18n, setLanguage, t } from '../../../locales/i18n'
import type { TextKey } from '../../../locales/text-key'

/** What a page's bridge tells about the language that the core has chosen. */
interface LanguageSource {
  readonly initialLanguage: string
  onLanguageChanged(listener: (language: string) => void): () => void
}

/** Draws the page and its title in the core's language from the start, and follows each change. */
export function startWindowLocalization(bridge: LanguageSource, titleKey?: TextKey): void {
  setLanguage(bridge.initialLanguage)
  bridge.onLanguageChanged(setLanguage)

  const nameWindow = () => {
    document.documentElement.lang = i18n.language
    if (titleKey) document.title = t(titleKey)
  }
  i18n.on('languageChanged', nameWindow)
  nameWindow()
}
