/** Every language that texts may be written in, in the order in which people see them listed. */
export const LANGUAGES = [
  { code: 'en', nativeName: 'English' },
  { code: 'ko', nativeName: '한국어' },
  { code: 'zh-Hans', nativeName: '简体中文' },
  { code: 'ja', nativeName: '日本語' },
  { code: 'es', nativeName: 'Español' },
  { code: 'fr', nativeName: 'Français' },
  { code: 'de', nativeName: 'Deutsch' },
] as const

export type LanguageCode = (typeof LANGUAGES)[number]['code']

/** The language in which every text is first written, and which supplies what a catalog lacks. */
export const DEFAULT_LANGUAGE = 'en' satisfies LanguageCode

export function isLanguageCode(value: unknown): value is LanguageCode {
  return LANGUAGES.some(({ code }) => code === value)
}
