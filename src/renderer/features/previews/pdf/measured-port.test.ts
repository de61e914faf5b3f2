/*
 * Sends answers through a `MeasuredPort` into an array and compares what arrives. Each case holds
 * a name, the answers sent and those expected.
 */
import { expect, test } from 'vitest'
import { MeasuredPort } from './measured-port'

const PIECE = 4
const END = 3
const few = ['a link']
/**
 * With the array itself this counts 300,001 values: one stays under the limit of 500,000, two
 * reach it.
 */
const many = Array.from({ length: 300_000 }, () => 1)
/**
 * Counts 60,001 of the 100,000 values that a text may have, so a second piece uses up the rest and
 * becomes the end.
 */
const smallPrint = many.slice(0, 60_000)

const cases = [
  ['a page with few links', [{ data: few }], [{ data: few }]],
  ['a page with too many', [{ data: [many, many] }], [{ data: [] }]],
  ['too many layers', [{ data: { many, more: many } }], [{ data: null }]],
  ['a text of one endless word', [{ data: 'a'.repeat(9_000_000) }], [{ data: null }]],
  [
    'the text of a page',
    [{ stream: PIECE, chunk: few }, { stream: PIECE, chunk: smallPrint }, { stream: END }],
    [{ stream: PIECE, chunk: few }, { stream: PIECE, chunk: smallPrint }, { stream: END }],
  ],
  [
    'an endless text',
    [
      { stream: PIECE, chunk: smallPrint },
      { stream: PIECE, chunk: smallPrint },
      { stream: PIECE, chunk: few },
      { stream: END },
    ],
    [{ stream: PIECE, chunk: smallPrint }, { stream: END }],
  ],
] as const

for (const [name, answers, passed] of cases) {
  test(`${name} reaches the window as far as that can bear it`, () => {
    const sent: unknown[] = []
    // A new port for each case, since it remembers what is left to a text.
    const port = new MeasuredPort({ postMessage: (answer: unknown) => sent.push(answer) } as never)
    for (const answer of answers) port.postMessage(answer)
    expect(sent).toEqual(passed)
  })
}
