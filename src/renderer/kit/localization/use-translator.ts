import { useSyncExternalStore } from 'react'
import { i18n, t } from '../../../locales/i18n'

interface Translator {
  readonly t: typeof t
}

/** Looks texts up for a component, and draws it again after each switch of the language. */
export function useTranslator(): Translator {
  return useSyncExternalStore(onLanguageChanged, currentTranslator)
}

function onLanguageChanged(listener: () => void): () => void {
  i18n.on('languageChanged', listener)
  return () => i18n.off('languageChanged', listener)
}

/** Another function for each language, so that whatever was worked out with the last one is out of date. */
function currentTranslator(): Translator {
  if (translator.language !== i18n.language) {
    translator = { language: i18n.language, t: (key, ...values) => t(key, ...values) }
  }
  return translator
}

let translator = { language: i18n.language, t }
