/*
 * Checks what text becomes a home page and which key each refusal asks for. The translator hands
 * back the key itself, so that the thrown message names it.
 */
import { expect, test } from 'vitest'
import { DEFAULT_APP_PREFERENCES } from './app-preferences'
import { normalizeBrowserHomepage } from './browser-homepage'

/**
 * Exactly 2048 characters, the most that is kept; one more is refused below.
 */
const longest = `https://example.org/${'a'.repeat(2048 - 'https://example.org/'.length)}`

test.each([
  ['example.org', 'https://example.org/'],
  [' HTTP://Example.ORG:80/Path ', 'http://example.org/Path'],
  ['http://localhost:3000', 'http://localhost:3000/'],
  ['   ', 'about:blank'],
  ['about:blank', 'about:blank'],
  [longest, longest],
  [DEFAULT_APP_PREFERENCES.browserHomepage, DEFAULT_APP_PREFERENCES.browserHomepage],
])('%j is kept as %j', (entered, kept) => {
  expect(normalizeBrowserHomepage(entered, key => key)).toBe(kept)
})

// "localhost:3000" is refused for its scheme because the text before the colon reads as one.
// "ABOUT:BLANK" misses the exact comparison with "about:blank".
test.each([
  ['ftp://example.org', 'settings.errors.homepageScheme'],
  ['ABOUT:BLANK', 'settings.errors.homepageScheme'],
  ['localhost:3000', 'settings.errors.homepageScheme'],
  ['not an address', 'settings.errors.homepageInvalid'],
  [`${longest}a`, 'settings.errors.homepageTooLong'],
])('%j is refused with %s', (entered, key) => {
  expect(() => normalizeBrowserHomepage(entered, key => key)).toThrow(key)
})
