import { expect, test } from 'vitest'
import { compareTexts } from './compare-texts'

const lines = (count: number, line: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => `${line(index)}\n`).join('')
const plain = (index: number) => `const value${index} = ${index}`
const edited = (index: number) => (index % 100 === 50 ? `let other = ${-index}` : plain(index))

test.each([
  ['nothing', '', '', [0, 0, 0]],
  ['a new file', '', 'a\nb\n', [2, 0, 1]],
  ['a deleted file', 'a\nb', '', [0, 2, 1]],
  ['a final line break', 'a', 'a\n', [0, 0, 1]],
  ['a line between two others', 'a\nc\n', 'a\nb\nc\n', [1, 0, 1]],
  ['line ends that Git converts', 'a\nb\n', 'a\r\nc\r\n', [1, 1, 1]],
  ['line ends alone', 'a\nb\n', 'a\r\nb\r\n', [2, 2, 1]],
  ['scattered edits', lines(5000, plain), lines(5000, edited), [50, 50, 50]],
  ['too many distinct lines', lines(55_040, plain), lines(55_041, plain), [55_041, 55_040, 1]],
])('%s', (_, committed, present, expected) => {
  const { added, removed, changes } = compareTexts(committed, present)
  expect([added, removed, changes]).toEqual(expected)
})
