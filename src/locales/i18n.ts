import { createInstance } from 'i18next'
import { DEFAULT_LANGUAGE, LANGUAGES, type LanguageCode } from '../domain/localization/languages'
import { CATALOGS } from './catalogs'
import { en } from './en'
import type { TextKey, TextValues, ValuesFor } from './text-key'
import { fillPieces, fillText, type TextPiece } from './text-pattern'

/** The languages that can be chosen, in the order of every list of languages. */
export const AVAILABLE_LANGUAGES = LANGUAGES.filter(
  ({ code }) => code === DEFAULT_LANGUAGE || code in CATALOGS,
)
export const AVAILABLE_LANGUAGE_CODES: readonly LanguageCode[] = AVAILABLE_LANGUAGES.map(({ code }) => code)

/** Holds the language of this process, and emits `languageChanged` after each switch. */
export const i18n = createInstance()

i18n.init({
  lng: DEFAULT_LANGUAGE,
  fallbackLng: DEFAULT_LANGUAGE,
  supportedLngs: AVAILABLE_LANGUAGE_CODES,
  load: 'currentOnly',
  resources: { [DEFAULT_LANGUAGE]: { texts: en } },
  defaultNS: 'texts',
  nsSeparator: false,
  returnEmptyString: false,
  initAsync: false,
})

/** Fetches the texts of a language before its first use. Whoever switches to it waits for this first. */
export async function loadCatalog(code: string): Promise<void> {
  const load = CATALOGS[code as keyof typeof CATALOGS]
  if (!load || i18n.hasResourceBundle(code, 'texts')) return
  try {
    i18n.addResourceBundle(code, 'texts', await load())
    patterns.get(code)!.clear()
  } catch (error) {
    // The user can go on in English, but not without any texts.
    console.error(`The texts in "${code}" could not be loaded`, error)
  }
}

/** Switches as soon as the texts are there. Of overlapping switches the one asked for last wins. */
export async function switchLanguage(code: string): Promise<void> {
  const number = ++switches
  await loadCatalog(code)
  if (number === switches) setLanguage(code)
}

let switches = 0

/** Switches before it returns. A language without a catalog is English. */
export function setLanguage(code: string): void {
  const language = AVAILABLE_LANGUAGE_CODES.find(available => available === code) ?? DEFAULT_LANGUAGE
  if (language !== i18n.language) i18n.changeLanguage(language)
}

/** The language of the moment, as the locale in which dates and numbers are written. */
export function activeLocale(): string {
  return i18n.language
}

/** The text in the language of the moment. Ask when it is shown, so that a switch reaches it. */
export function t<Key extends TextKey>(key: Key, ...[values]: ValuesFor<Key>): string {
  return fillText(patternOf(key, values, i18n.language), values, i18n.language)
}

/** The English text, whatever the language: a search also finds what people know from elsewhere. */
export function englishT<Key extends TextKey>(key: Key, ...[values]: ValuesFor<Key>): string {
  return fillText(patternOf(key, values, DEFAULT_LANGUAGE), values, DEFAULT_LANGUAGE)
}

/** The text in pieces: stretches between tags carry the tag's name, and no value is read as a tag. */
export function textPieces(key: TextKey, values?: TextValues): TextPiece[] {
  return fillPieces(patternOf(key, values, i18n.language), values, i18n.language)
}

/** The text as the catalog has it, with open placeholders and with the texts that it names in their place. */
function patternOf(key: string, values: TextValues | undefined, language: string): string {
  if (values?.count !== undefined) return lookUp(key, language, values.count)
  const known = patterns.get(language)!
  const pattern = known.get(key) ?? lookUp(key, language)
  known.set(key, pattern)
  return pattern
}

/** Drawing asks for the same texts again and again, and a look-up takes microseconds. */
const patterns = new Map(AVAILABLE_LANGUAGE_CODES.map(code => [code as string, new Map<string, string>()]))

function lookUp(key: string, language: string, count?: number): string {
  return i18n
    .t(key, { lng: language, count, skipInterpolation: true })
    .replace(/\$t\(([^)]+)\)/g, (_, named: string) => lookUp(named, language))
}
