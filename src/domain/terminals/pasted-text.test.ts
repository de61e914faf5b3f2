/*
 * Checks that a pasted end marker loses its escape character before the wrapping.
 */
import { expect, test } from 'vitest'
import { pastedText } from './pasted-text'

test('a paste holds nothing that acts as a key, but tabs and line ends', () => {
  expect(pastedText('a\x03b\x1b[201~\x7f\x9b\0\tü\r\n', true)).toBe('\x1b[200~ab[201~\tü\r\n\x1b[201~')
})
