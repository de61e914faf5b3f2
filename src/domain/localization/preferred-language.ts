import { DEFAULT_LANGUAGE, isLanguageCode, type LanguageCode } from './languages'

/** The first of the user's languages that can be chosen, else English. */
export function matchPreferredLanguage(
  preferredTags: readonly string[],
  available: readonly LanguageCode[],
): LanguageCode {
  return (
    preferredTags.map(languageForTag).find(code => code !== undefined && available.includes(code)) ??
    DEFAULT_LANGUAGE
  )
}

/** The language of a tag such as "fr-CA". */
export function languageForTag(tag: string): LanguageCode | undefined {
  const normalized = tag.trim().replaceAll('_', '-').toLowerCase()
  const primary = normalized.split('-')[0]
  if (primary === 'zh') return isSimplifiedChinese(normalized) ? 'zh-Hans' : undefined
  return isLanguageCode(primary) ? primary : undefined
}

function isSimplifiedChinese(tag: string): boolean {
  return SIMPLIFIED_CHINESE_TAGS.some(simplified => `${tag}-`.startsWith(`${simplified}-`))
}

const SIMPLIFIED_CHINESE_TAGS = ['zh-hans', 'zh-cn', 'zh-sg']
