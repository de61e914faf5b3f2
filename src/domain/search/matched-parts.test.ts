/*
 * Renders each title as one string with its matching pieces in brackets, so a row shows at a
 * glance that "abc" and "bcd" merge into one piece and scattered letters mark nothing.
 */
import { expect, test } from 'vitest'
import { matchedParts } from './matched-parts'

test.each([
  ['retry', 'Retry the retry', '[Retry] the retry'],
  ['tab new', 'New tab', '[New] [tab]'],
  ['abc bcd', 'abcde', '[abcd]e'],
  ['nwt', 'New tab', 'New tab'],
  ['', 'New tab', 'New tab'],
  ['i', 'İzmir', 'İzmir'],
  ['ü', 'U\u0308bung', '[Ü]bung'],
  ["d'accueil", 'Page d’accueil', 'Page [d’accueil]'],
])('"%s" stands out in "%s" as %s', (text, title, expected) => {
  const parts = matchedParts(title, text).map(({ text, isMatch }) => (isMatch ? `[${text}]` : text))
  expect(parts.join('')).toBe(expected)
})
