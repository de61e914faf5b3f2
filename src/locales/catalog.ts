/*
 * Derives from the type of the English texts what another catalog must hold, so that a lost key or
 * placeholder does not compile.
 */
import type { LanguageCode } from '../domain/localization/languages'
import type { en } from './en'

/** What a language's texts have to look like: the keys and placeholders of English, its own plural forms. */
export type Catalog<Language extends LanguageCode> = Translated<typeof en, PluralForms[Language]>

interface PluralForms {
  en: 'one' | 'other'
  ko: 'other'
  'zh-Hans': 'other'
  ja: 'other'
  es: 'one' | 'many' | 'other'
  fr: 'one' | 'many' | 'other'
  de: 'one' | 'other'
}

type Translated<English, Form extends string> = {
  readonly [Name in keyof English & string as InForms<Name, Form>]: English[Name] extends string
    ? WithPlaceholdersOf<English[Name]>
    : Translated<English[Name], Form>
}

/**
 * For French, `fileCount_other` becomes both `fileCount_many` and `fileCount_other`; for Korean,
 * `fileCount_one` becomes never, which drops the key.
 */
type InForms<Name extends string, Form extends string> = Name extends `${infer Base}_other`
  ? `${Base}_${Exclude<Form, 'one'>}`
  : Name extends `${infer Base}_one`
    ? `${Base}_${Extract<Form, 'one'>}`
    : Name

/**
 * The intersection asks for each placeholder but leaves their order free.
 */
type WithPlaceholdersOf<Text> = Text extends `${string}{{${infer Placeholder}}}${infer Rest}`
  ? `${string}{{${Placeholder}}}${string}` & WithPlaceholdersOf<Rest>
  : string
