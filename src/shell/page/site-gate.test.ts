import { expect, test } from 'vitest'
import { type Passage, passageOf, type SitePress } from './site-gate'

const F = 'front'
const B = 'behind'
const NO = 'refused'
type Row = [
  standing: string,
  isShown: boolean,
  hasKeyboard: boolean,
  press: SitePress,
  ...expected: Passage[],
]

test.each<Row>([
  //                                            popup, question, download, what covers the window
  ['its user has just pressed it', true, true, 'fresh', F, F, B, F],
  ['its user has done so before', true, true, 'earlier', B, F, B, NO],
  ['that has been used', true, true, 'none', NO, F, NO, NO],
  ['its user has turned elsewhere since', true, false, 'fresh', B, B, B, NO],
  ['an agent has pressed it', true, false, 'earlier', B, B, B, NO],
  ['it only stands beside a terminal', true, false, 'none', NO, B, NO, NO],
  ['it was hidden right after a press', false, false, 'fresh', B, B, B, NO],
  ['it is hidden', false, false, 'none', NO, B, NO, NO],
])('when %s', (_, isShown, hasKeyboard, press, ...expected) => {
  const found = (['popup', 'question', 'download', 'print'] as const).map(errand =>
    passageOf(errand, { isShown, hasKeyboard, press }),
  )
  expect(found).toEqual(expected)
})
