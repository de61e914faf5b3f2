/*
 * Checks that `readCommand` keeps texts and numbers with a leading dash as values, so that "-.5"
 * after "--x" becomes -0.5, and that "--no-marks" gives false.
 */
import { expect, test } from 'vitest'
import { readCommand } from './command-line'

test.each([
  [['browser', 'fill', '--text', '- first item'], { action: 'fill', text: '- first item' }],
  [['browser', 'scroll', '--y', '-300', '--x', '-.5'], { action: 'scroll', y: -300, x: -0.5 }],
  [['browser', 'look', '--no-marks', '--detail', 'high'], { action: 'look', marks: false, detail: 'high' }],
  [['notify', 'Done', '- first item\n- second'], { title: 'Done', text: '- first item\n- second' }],
])('the words %j are understood as they are meant', (words, given) => {
  expect(readCommand(words)).toEqual({ verb: words[0], given })
})
