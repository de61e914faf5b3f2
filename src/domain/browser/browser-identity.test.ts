/*
 * Checks that the user agent keeps only Chromium's own words, and that the brand list follows from
 * the major version alone.
 */
import { expect, test } from 'vitest'
import { chromiumBrandList, chromiumUserAgent } from './browser-identity'

const system = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko)'

test.each([
  [`${system} Chrome/156.0.0.0 Safari/537.36`, `${system} Chrome/156.0.0.0 Safari/537.36`],
  [`${system} HeadlessChrome/156.0.0.0 Safari/537.36`, `${system} Chrome/156.0.0.0 Safari/537.36`],
  [
    `${system} quillfen/1.0 Other/2 Chrome/156.0.0.0 Safari/537.36`,
    `${system} Chrome/156.0.0.0 Safari/537.36`,
  ],
])('%s becomes the browser’s own', (raw, expected) => {
  expect(chromiumUserAgent(raw)).toBe(expected)
})

// 130 leaves 9 of 11 signs and 1 of 3 versions, hence "?", "_" and 99, with the invented brand
// first because 130 is even. 131 takes the last sign, then wraps round to the space.
test('the brands change their order and their invented name with the version', () => {
  expect(chromiumBrandList(130)).toEqual([
    { brand: 'Not?A_Brand', version: '99' },
    { brand: 'Chromium', version: '130' },
  ])
  expect(chromiumBrandList(131)).toEqual([
    { brand: 'Chromium', version: '131' },
    { brand: 'Not_A Brand', version: '24' },
  ])
})
