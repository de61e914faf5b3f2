/// <reference types="vite/types/importMeta.d.ts" />
import type { LanguageCode } from '../domain/localization/languages'
import { bracketedCatalog } from './bracketed-catalog'
import type { Catalog } from './catalog'
import { en } from './en'

/** The texts of each language. Adding a catalog here is all it takes to offer its language. */
export const CATALOGS: { readonly [Language in LanguageCode]?: Catalog<Language> } = {
  en,
  ...(import.meta.env.MODE === 'test' && { de: bracketedCatalog() }),
}
