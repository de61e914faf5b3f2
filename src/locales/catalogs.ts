import type { DEFAULT_LANGUAGE, LanguageCode } from '../domain/localization/languages'
import type { Catalog } from './catalog'

type TranslatedLanguage = Exclude<LanguageCode, typeof DEFAULT_LANGUAGE>

/**
 * The texts of each language but English, which is always there. Each is loaded when it is first used, and
 * adding a line here is all it takes to offer a language.
 */
export const CATALOGS: { readonly [Language in TranslatedLanguage]?: () => Promise<Catalog<Language>> } = {
  ko: async () => (await import('./ko')).ko,
  'zh-Hans': async () => (await import('./zh-hans')).zhHans,
  ja: async () => (await import('./ja')).ja,
  es: async () => (await import('./es')).es,
  fr: async () => (await import('./fr')).fr,
  de: async () => (await import('./de')).de,
}
