/*
 * Checks that each run of controls or line separators becomes one space.
 */
import { expect, test } from 'vitest'
import { dictatedLine } from './dictated-line'

test('a dictated text is one line without keys', () => {
  expect(dictatedLine('git push\r\nrm -r\u2028~\x1b\x03\x9b, é 日本')).toBe('git push rm -r ~ , é 日本')
})
