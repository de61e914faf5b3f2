/*
 * Checks that hidden characters come out as escapes, while joiners and picture selectors that
 * belong to the writing stay as they are.
 */
import { expect, test } from 'vitest'
import { plainWord, quoted, withUnseenShown } from './quoted'

test.each([
  ['Say "hi"\n2. Run it', '"Say \\"hi\\"\\n2. Run it"'],
  ['a\u2028b\u0085c\u202ed\u200be\ufeff', '"a\\u2028b\\u0085c\\u202ed\\u200be\\ufeff"'],
  ['tag\u{e0041}', '"tag\\udb40\\udc41"'],
  ['hid\u200dden\ufe0f', '"hid\\u200dden\\ufe0f"'],
  // These belong to the writing.
  ['می‌خواهم 👩‍💻 🏳️‍🌈 1️⃣ ↩︎', '"می‌خواهم 👩‍💻 🏳️‍🌈 1️⃣ ↩︎"'],
])('%j reads as one line that hides nothing', (text, line) => {
  expect(quoted(text)).toBe(line)
  // The escapes are valid JSON, so parsing gives back the very same text.
  expect(JSON.parse(line)).toBe(text)
})

test('people see what a text hides, line by line', () => {
  expect(withUnseenShown('invoice\u202efdp.sh\n\tünd \x1b[8m')).toBe('invoice\\u202efdp.sh\n\tünd \\u001b[8m')
})

test('a word is nothing but a word', () => {
  // In JavaScript, $ without the m flag matches only at the very end, so the word with a line
  // break behind it is refused too.
  const words = ['button', 'h1', 'button 2', 'button\n', '', null, 'run-this'].map(plainWord)
  expect(words).toEqual(['button', 'h1', ...Array(5).fill(undefined)])
})
