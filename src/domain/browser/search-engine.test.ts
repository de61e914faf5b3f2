/*
 * Checks that a lone surrogate becomes U+FFFD in both addresses, where `encodeURIComponent` alone
 * would throw.
 */
import { expect, test } from 'vitest'
import { browserSearchURL, searchSuggestionsURL } from './search-engine'

test('half a character, which a paste may bring, can be searched for', () => {
  expect(browserSearchURL(' a\ud83d ')).toMatch(/q=a%EF%BF%BD$/)
  expect(searchSuggestionsURL('a\ud83d', 'en')).toMatch(/q=a%EF%BF%BD$/)
})
