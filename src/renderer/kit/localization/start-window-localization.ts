import { i18n, switchLanguage, t } from '../../../locales/i18n'
import type { TextKey } from '../../../locales/text-key'

/** What a page's bridge tells about the language that the core has chosen. */
interface LanguageSource {
  readonly initialLanguage: string
  onLanguageChanged(listener: (language: string) => void): () => void
}

/** Gives the page and its title the core's language, and follows each change. Nothing is drawn before it ends. */
export async function startWindowLocalization(bridge: LanguageSource, titleKey?: TextKey): Promise<void> {
  bridge.onLanguageChanged(switchLanguage)
  await switchLanguage(bridge.initialLanguage)

  const nameWindow = () => {
    document.documentElement.lang = i18n.language
    if (titleKey) document.title = t(titleKey)
  }
  i18n.on('languageChanged', nameWindow)
  nameWindow()
}
