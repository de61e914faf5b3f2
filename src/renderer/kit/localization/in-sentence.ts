import { activeLocale } from '../../../locales/i18n'

/** A label within a sentence. German nouns keep their capitals there. */
export function inSentence(label: string): string {
  const locale = activeLocale()
  return locale === 'de' ? label : label.toLocaleLowerCase(locale)
}
