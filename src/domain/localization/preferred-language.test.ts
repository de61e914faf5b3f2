/*
 * Checks which language a tag stands for, and which of the user's tags wins among the available
 * languages.
 */
import { expect, test } from 'vitest'
import type { LanguageCode } from './languages'
import { languageForTag, matchPreferredLanguage } from './preferred-language'

// Chinese needs a simplified script or a region directly after "zh": "zh-Hant-CN" has its region
// too late.
test.each([
  ['en-US', 'en'],
  ['ko_KR', 'ko'],
  [' FR-ca ', 'fr'],
  ['zh-Hans-CN', 'zh-Hans'],
  ['zh_CN', 'zh-Hans'],
  ['zh-SG', 'zh-Hans'],
  ['zh', undefined],
  ['zh-TW', undefined],
  ['zh-Hant-CN', undefined],
  ['pt-BR', undefined],
  ['', undefined],
])('the tag %j means %s', (tag, code) => {
  expect(languageForTag(tag)).toBe(code)
})

test.each([
  [['pt-BR', 'zh-TW', 'ja-JP', 'ko'], 'ja'],
  [['fr-FR', 'de'], 'de'],
  [['pt-BR'], 'en'],
  [[], 'en'],
])('of %j the client suggests %s', (tags, suggested) => {
  // French is left out, so "fr-FR" is passed over for "de".
  const available: LanguageCode[] = ['en', 'ko', 'zh-Hans', 'ja', 'de']
  expect(matchPreferredLanguage(tags, available)).toBe(suggested)
})
