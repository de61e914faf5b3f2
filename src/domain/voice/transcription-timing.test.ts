/*
 * Checks the clock text and the notice together for the same elapsed time, mostly just before and
 * at a threshold.
 */
import { expect, test } from 'vitest'
import { formatTranscriptionElapsed, transcriptionRecordingNotice } from './transcription-timing'

// 360,000 is twice the reminder interval, so the reminder returns; 540,000 is three times it, but
// the check for the ending comes first.
test.each([
  [0, '0:00', null],
  [7999, '0:07', null],
  [179_999, '2:59', null],
  [180_000, '3:00', 'reminder'],
  [185_999, '3:05', 'reminder'],
  [186_000, '3:06', null],
  [360_000, '6:00', 'reminder'],
  [539_999, '8:59', null],
  [540_000, '9:00', 'ending-soon'],
  [599_999, '9:59', 'ending-soon'],
  [600_000, '10:00', 'limit-reached'],
  [700_000, '10:00', 'limit-reached'],
])('after %i ms the strip shows %s and the notice %s', (elapsedMs, time, notice) => {
  expect(formatTranscriptionElapsed(elapsedMs)).toBe(time)
  expect(transcriptionRecordingNotice(elapsedMs)).toBe(notice)
})
