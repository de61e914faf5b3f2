/*
 * Holds the rules for the update record against fixed records and a fixed clock. Where a rule has
 * nothing to change, `toBe` demands the very same object, while `toEqual` compares the contents of
 * a changed or parsed one. A record passes through JSON in memory only, and no file is touched.
 */
import { expect, test } from 'vitest'
import { localDayKey } from '../usage/local-days'
import {
  clearInstalledNotice,
  EMPTY_UPDATE_RECORD,
  markNoticeSeen,
  parseUpdateRecord,
  recordAvailableVersion,
  skipNoticedVersion,
  type UpdateRecord,
} from './application-update'

const now = new Date('2026-03-09T10:00:00Z')
/**
 * The skipped version differs from the noticed ones, so that each reason for silence can be tried
 * alone.
 */
const noticed = (version: string, seen = false): UpdateRecord => ({
  lastAutomaticCheckDay: '2026-03-09',
  skippedVersion: '0.5.71',
  notice: { version, noticedAt: '2026-03-08T10:00:00.000Z', seen },
})

test('only a version that is neither skipped nor noticed is announced', () => {
  for (const known of [noticed('0.5.72'), noticed('0.5.72', true)]) {
    for (const version of ['0.5.71', '0.5.72']) {
      const { record, announce } = recordAvailableVersion(known, version, now)
      expect(record).toBe(known)
      expect(announce).toBe(false)
    }
    // A newer version replaces the notice whether or not that was seen, and the skipped version
    // stays.
    expect(recordAvailableVersion(known, '0.5.73', now)).toEqual({
      record: { ...known, notice: { version: '0.5.73', noticedAt: '2026-03-09T10:00:00.000Z', seen: false } },
      announce: true,
    })
  }
})

test('a notice goes with the version that satisfies it', () => {
  // 0.10.0 is newer than 0.9.0 only by number, not as text. "next" is no semantic version, so only
  // an equal name clears it.
  for (const [notice, running, stays] of [
    ['0.5.71', '0.5.70', true],
    ['0.5.71', '0.5.71', false],
    ['0.5.71', '0.5.72', false],
    ['0.10.0', '0.9.0', true],
    ['next', '0.5.72', true],
    ['next', 'next', false],
  ] as const) {
    const record = noticed(notice)
    const cleared = clearInstalledNotice(record, running)
    if (stays) expect(cleared).toBe(record)
    else expect(cleared).toEqual({ ...record, notice: null })
  }
})

test('what changes nothing gives the same record, so that nothing is written', () => {
  const seen = markNoticeSeen(noticed('0.5.72'))
  expect(seen).toEqual(noticed('0.5.72', true))
  expect(markNoticeSeen(seen)).toBe(seen)
  const skipped = skipNoticedVersion(seen)
  expect(skipped).toEqual({ ...seen, skippedVersion: '0.5.72', notice: null })
  // After the skip no notice is left, so neither rule has anything to change.
  for (const rule of [skipNoticedVersion, markNoticeSeen]) expect(rule(skipped)).toBe(skipped)
})

test('a fault in the file costs one field', () => {
  const record = noticed('0.5.72', true)
  expect(parseUpdateRecord(JSON.parse(JSON.stringify({ ...record, other: 1 })))).toEqual(record)
  for (const value of [null, [], 7, 'text', {}]) expect(parseUpdateRecord(value)).toEqual(EMPTY_UPDATE_RECORD)
  // A version may have 64 characters, so 65 drop the whole notice, but the other two fields stay.
  for (const [field, fault] of [
    ['lastAutomaticCheckDay', '2026-3-09'],
    ['skippedVersion', ''],
    ['notice', { ...record.notice, version: '1'.repeat(65) }],
    ['notice', { ...record.notice, seen: 'true' }],
  ] as const) {
    expect(parseUpdateRecord({ ...record, [field]: fault })).toEqual({ ...record, [field]: null })
  }
})

test('a day begins at the local midnight', () => {
  // Built from local parts, as `localDayKey` reads them; month 2 is March.
  expect(localDayKey(new Date(2026, 2, 9, 0, 30))).toBe('2026-03-09')
  expect(localDayKey(new Date(2026, 2, 8, 23, 59))).toBe('2026-03-08')
})
