/*
 * Checks how profiles are told apart: the partition that a page stores in, the form of a profile's
 * name and the colour given to a new one.
 */
import { expect, test } from 'vitest'
import {
  BROWSER_PROFILE_COLORS,
  browserPartition,
  DEFAULT_BROWSER_PROFILE,
  nextBrowserProfileColor,
  normalizeBrowserProfileName,
} from './browser-profiles'

const serviceId = 'AAAAAAAA-0000-0000-0000-000000000000'
const profileId = 'BBBBBBBB-0000-0000-0000-000000000000'

// Only a local page without a profile gets the short name. In the others the ids are expected in
// lower case, whatever their case was.
test.each([
  [true, null, 'persist:quilfen-browser'],
  [false, null, `persist:quilfen-browser-${serviceId.toLowerCase()}-default`],
  [true, profileId, `persist:quilfen-browser-${serviceId}-${profileId}`.toLowerCase()],
])('a page of this computer: %s, in profile %s, stores in %s', (local, browserProfileId, partition) => {
  expect(browserPartition({ serviceId, browserProfileId, local })).toBe(partition)
})

// Each of these emoji takes two UTF-16 units, so the limit of 40 must count whole characters.
test.each([
  [' \u0007\t ', null],
  [' Work\n', 'Work'],
  ['😀'.repeat(41), '😀'.repeat(40)],
])('%j is a profile’s name as %j', (text, name) => {
  expect(normalizeBrowserProfileName(text)).toBe(name)
})

test('a new profile takes the first free colour, and begins anew when there is none', () => {
  const withColors = (colors: string[]) => colors.map(color => ({ ...DEFAULT_BROWSER_PROFILE, color }))
  const [first, second] = BROWSER_PROFILE_COLORS
  expect(nextBrowserProfileColor(withColors([first!]))).toBe(second)
  // Every colour is taken and the first one twice, so the second is expected.
  expect(nextBrowserProfileColor(withColors([...BROWSER_PROFILE_COLORS, first!]))).toBe(second)
})
