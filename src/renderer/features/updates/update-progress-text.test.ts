/*
 * Checks the text for a missing total, for rounding and around the unit steps.
 */
import { expect, test } from 'vitest'
import { formatUpdateProgress } from './update-progress-text'

const MB = 1024 * 1024

// Percent, transferred, total, bytes per second, expected text. A zero rate drops the last part.
test.each([
  [0, 0, 0, 0, '0%'],
  [12.63, 12 * MB, 95 * MB, 1.2 * MB, '13% · 12 MB of 95 MB · 1.2 MB/s'],
  [9, 900, 10_240, 0, '9% · 900 B of 10 KB'],
  [0, 1023, 5 * MB, 0, '0% · 1,023 B of 5.0 MB'],
  [50, 1024 * MB, 2048 * 1024 * MB, 0, '50% · 1.0 GB of 2,048 GB'],
])('%s percent', (percent, transferred, total, bytesPerSecond, text) => {
  expect(formatUpdateProgress({ percent, transferred, total, bytesPerSecond })).toBe(text)
})
