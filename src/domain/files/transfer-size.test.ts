import { expect, test } from 'vitest'
import { formatTransferSize } from './transfer-size'

test('small figures of a unit keep a decimal', () => {
  const sizes = [1023, 10_239, 10_240, 2 ** 20, 10 * 2 ** 20, 5 * 2 ** 30]
  const texts = sizes.map(size => formatTransferSize(size, 'en'))
  expect(texts).toEqual(['1023 B', '10.0 KB', '10 KB', '1.0 MB', '10 MB', '5.0 GB'])
  expect(['de', 'fr'].map(locale => formatTransferSize(1536, locale))).toEqual(['1,5 KB', '1,5 Ko'])
})
