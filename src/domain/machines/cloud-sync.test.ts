/*
 * Checks how the records of two sides are merged when all concern one machine. Each row writes
 * both sides and the result in a short notation, which `records` turns into profiles and
 * tombstones.
 */
import { expect, test } from 'vitest'
import { mergeConnectionProfiles, type ProfileRecords } from './cloud-sync'
import { sampleProfile } from './testing/sample-profile'

/** "here@150" is a profile of that name changed at 150, and "removed@150" a removal, all of one machine. */
function records(notation: string): ProfileRecords {
  // "there@95 removed@90" gives a profile and a tombstone, both under "id".
  const entries = notation.split(' ').map(entry => entry.split('@') as [string, string])
  return {
    profiles: entries
      .filter(([name]) => name !== 'removed')
      .map(([displayName, updatedAtUnixMs]) => sampleProfile('id', { displayName, updatedAtUnixMs })),
    tombstones: Object.fromEntries(
      entries.filter(([name]) => name === 'removed').map(([, at]) => ['id', at]),
    ),
  }
}

// Times compare as whole numbers, not as text: 10 is later than 9, and "007" ties with "7", so the
// local record stays. The two long times would be equal as floating-point numbers.
test.each([
  ['here@9', 'there@10', 'there@10'],
  ['here@007', 'there@7', 'here@007'],
  ['here@9007199254740992', 'there@9007199254740993', 'there@9007199254740993'],
  ['here@1', 'first@2 second@2', 'first@2'],
  ['here@150', 'removed@150', 'removed@150'],
  ['here@151', 'removed@150', 'here@151'],
  ['removed@100', 'there@95 removed@90', 'removed@100'],
  ['removed@100', 'removed@110', 'removed@110'],
])('%s and %s from elsewhere give %s', (local, remote, merged) => {
  const own = records(local)
  expect(mergeConnectionProfiles(own, records(remote))).toEqual(records(merged))
  // The merge must leave its input unchanged.
  expect(own).toEqual(records(local))
})

test('a time that is no whole number is refused', () => {
  expect(() => mergeConnectionProfiles(records('here@1'), records('there@1.5'))).toThrow(
    'Profile timestamp is invalid.',
  )
})
