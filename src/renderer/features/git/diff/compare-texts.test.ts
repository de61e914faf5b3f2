/*
 * Exercises the comparison with plain strings and byte buffers, so neither an editor nor a worker
 * takes part. Small generators build files of up to 56,000 lines and bundles without any line
 * break, which push the tables of expected counts into the paths for large input. The other tests
 * cover decoding, line ends, the break at the end and the limit on lines, and a property test
 * applies the differences to random texts.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { compareTexts, hasTooManyLines, textsOf } from './compare-texts'

/**
 * The last line gets its break too, so a file of this many lines differs only where its generator
 * differs.
 */
const lines = (count: number, line: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => `${line(index)}\n`).join('')
const plain = (index: number) => `const value${index} = ${index}`
/**
 * One line in a hundred changes, at 50, 150 and so on: 50 edits in 5000 lines, 560 in 56,000.
 */
const edited = (index: number) => (index % 100 === 50 ? `let other = ${-index}` : plain(index))
const moved = (index: number) => edited((index + 50_000) % 56_000)
/**
 * Gives 10,000 separate changes in 20,000 lines, more than are left to the editor to join.
 */
const halved = (index: number) => (index % 2 ? `let other = ${-index}` : plain(index))
/**
 * Without line feeds all statements form one line, too long to be compared letter by letter, so it
 * counts as a single change.
 */
const bundle = (line: (index: number) => string) => lines(200_000, line).replaceAll('\n', ';')

// The expected numbers are lines added, lines removed and changes, in this order.
test.each([
  ['nothing', '', '', [0, 0, 0]],
  ['a new file', '', 'a\nb\n', [2, 0, 1]],
  ['a deleted file', 'a\nb', '', [0, 2, 1]],
  ['a final line break', 'a', 'a\n', [0, 0, 1]],
  ['a line between two others', 'a\nc\n', 'a\nb\nc\n', [1, 0, 1]],
  ['a block that repeats its neighbour', 'a\nend\nz\n', 'a\nb\nend\nc\nend\nz\n', [3, 0, 1]],
  ['line ends that Git converts', 'a\nb\n', 'a\r\nc\r\n', [1, 1, 1]],
  ['line ends alone', 'a\nb\n', 'a\r\nb\r\n', [2, 2, 1]],
  ['one that Git need not convert', 'a\nb\nc\nd\n', 'a\r\nb\r\nc\ne\r\n', [1, 1, 1]],
  ['the end of one line among others', 'a\nb\nc\nd\n', 'a\nb\r\nc\ne\n', [2, 2, 2]],
  ['scattered edits', lines(5000, plain), lines(5000, edited), [50, 50, 50]],
  ['every other line', lines(20_000, plain), lines(20_000, halved), [10_000, 10_000, 10_000]],
  ['a bundle in one line', bundle(plain), bundle(index => `f(${index})`), [1, 1, 1]],
  ['a block moved in a large file', lines(56_000, plain), lines(56_000, moved), [56_000, 56_000, 502]],
  ['too many distinct lines', lines(56_000, plain), lines(56_000, edited), [56_000, 56_000, 560]],
])('%s', (_, committed, present, expected) => {
  const { added, removed, changes } = compareTexts(committed, present)
  expect([added, removed, changes]).toEqual(expected)
})

test.each([
  ['UTF-8', '\u00c3\u00bc', '\u00c3\u00a4', ['ü', 'ä']],
  ['an older encoding', 'f\u00fcr', 'f\u00e4r', ['für', 'fär']],
  ['what a careless program has left of it', 'f\u00fcr', 'f\u00ef\u00bf\u00bdr', ['für', 'fï¿½r']],
  ['a byte-order mark on both sides', '\u00ef\u00bb\u00bfa', '\u00ef\u00bb\u00bfb', ['a', 'b']],
  ['one that has gone', '\u00ef\u00bb\u00bfa', 'a', ['\ufeffa', 'a']],
])('contents are read so that their difference is seen: %s', (_, committed, present, texts) => {
  // In latin1 each character becomes one byte, so the table spells out the bytes of a file: c3 bc
  // is ü in UTF-8, while a lone fc is not valid there and sends both sides to the older encoding.
  expect(textsOf(Buffer.from(committed, 'latin1'), Buffer.from(present, 'latin1'))).toEqual(texts)
})

test('line ends are not drawn where nothing differs', () => {
  expect(compareTexts('a\r\nb', 'a\r\nb').newText).toBe('a\nb')
})

test('what would hold the window is not compared', () => {
  // Two halves make exactly 1,000,000 line feeds, which is still allowed; the third goes past it.
  const half = new Uint8Array(500_000).fill(10)
  expect([hasTooManyLines(half, half), hasTooManyLines(half, half, half)]).toEqual([false, true])
})

test.each([
  ['a\nb\n', 'a\nb', 'removed'],
  ['a\nb', 'a\nb\n', 'added'],
  ['a\nb\n', 'c\nb\n', undefined],
  ['', 'a', undefined],
])(
  'from %j to %j the last line break is %s, and no empty line stands for it',
  (committed, present, lastBreak) => {
    const comparison = compareTexts(committed, present)
    expect(comparison.lastBreak).toBe(lastBreak)
    // Both texts are equal here, so only this field tells that the files differ.
    if (lastBreak) expect([comparison.oldText, comparison.newText]).toEqual(['a\nb', 'a\nb'])
  },
)

test('the differences lead from the old text to the new', () => {
  // Few letters and many breaks make repeated and empty lines likely, where offsets go wrong most
  // easily.
  const text = fc.string({ unit: fc.constantFrom('a', 'b', 'c\n', 'd\n', '\n'), maxLength: 30 })
  fc.assert(
    fc.property(text, text, (committed, present) => {
      const { oldText, newText, differences } = compareTexts(committed, present)
      // Going from the last difference to the first keeps the offsets of the earlier ones valid in
      // the old text.
      const applied = differences.reduceRight(
        (result, { fromA, toA, fromB, toB }) =>
          result.slice(0, fromA) + newText.slice(fromB, toB) + result.slice(toA),
        oldText,
      )
      expect(applied).toBe(newText)
    }),
  )
})
