/// <reference types="vite/types/importMeta.d.ts" />
import type { DEFAULT_LANGUAGE, LanguageCode } from '../domain/localization/languages'
import type { Catalog } from './catalog'

type TranslatedLanguage = Exclude<LanguageCode, typeof DEFAULT_LANGUAGE>

/**
 * The texts of each language but English, which is always there. Each is loaded when it is first used, and
 * adding a line here is all it takes to offer a language.
 */
export const CATALOGS: { readonly [Language in TranslatedLanguage]?: () => Promise<Catalog<Language>> } = {
  ...(import.meta.env.MODE === 'test' && {
    de: async () => (await import('./bracketed-catalog')).bracketedCatalog(),
  }),
}
