/*
 * Checks passageOf against a table in which each row is one standing of a site and the passage
 * expected for four errands.
 */
import { expect, test } from 'vitest'
import { type KeyboardPlace, type Passage, passageOf, type SitePress } from './site-gate'

const F = 'front'
const B = 'behind'
const NO = 'refused'
type Row = [
  standing: string,
  isShown: boolean,
  keyboard: KeyboardPlace,
  press: SitePress,
  ...expected: Passage[],
]

// In the row with the keyboard on its way, "nowhere" is not "elsewhere", so a fresh press still
// brings a popup to the front, but a question needs "here" and goes behind.
test.each<Row>([
  //                                            popup, question, download, what covers the window
  ['its user has just pressed it', true, 'here', 'fresh', F, F, B, F],
  ['its user has done so before', true, 'here', 'earlier', B, F, B, NO],
  ['that has been used', true, 'here', 'none', NO, F, NO, NO],
  ['its user has turned elsewhere since', true, 'elsewhere', 'fresh', B, B, B, NO],
  ['the keyboard is on its way there', true, 'nowhere', 'fresh', F, B, B, F],
  ['an agent has pressed it', true, 'elsewhere', 'earlier', B, B, B, NO],
  ['it only stands beside a terminal', true, 'elsewhere', 'none', NO, B, NO, NO],
  ['it was hidden right after a press', false, 'elsewhere', 'fresh', B, B, B, NO],
  ['it is hidden', false, 'elsewhere', 'none', NO, B, NO, NO],
])('when %s', (_, isShown, keyboard, press, ...expected) => {
  // Must keep the order of the table's last four columns. Print stands in for all covering
  // errands, which share one branch.
  const found = (['popup', 'question', 'download', 'print'] as const).map(errand =>
    passageOf(errand, { isShown, keyboard, press }),
  )
  expect(found).toEqual(expected)
})
