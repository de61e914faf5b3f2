import { expect, test } from 'vitest'
import { readCommand } from './command-line'

test.each([
  [['fill', '--text', '- first item'], { action: 'fill', text: '- first item' }],
  [['scroll', '--y', '-300', '--x', '-.5'], { action: 'scroll', y: -300, x: -0.5 }],
  [['look', '--no-marks', '--detail', 'high'], { action: 'look', marks: false, detail: 'high' }],
])('the words %j are understood as they are meant', (words, given) => {
  expect(readCommand(['browser', ...words])).toEqual({ verb: 'browser', given })
})
