/*
 * Replays a script of timed key events through a `ModifierDoubleTap` and collects the times at
 * which it reports a double tap. The detector keeps its state from event to event, so the events
 * must stand in order of time.
 */
import { expect, test } from 'vitest'
import { ModifierDoubleTap } from './modifier-tap'

/** Events such as "100 +Meta": at 100 ms the key is pressed. "-" is a release. */
function doubleTapsAt(events: string): number[] {
  // A new detector for each script keeps one row's taps out of the next. The filter below feeds
  // each event once, in order.
  const detector = new ModifierDoubleTap()
  return events
    .split(', ')
    .map(event => /^(\d+) ([+-])(\w+)$/.exec(event)!)
    .filter(([, time, sign, key]) => detector.feed({ press: sign === '+', key: key! }, Number(time)))
    .map(([, time]) => Number(time))
}

/**
 * This tap ends at 100, when the last key is up, so a second one may end at 500 at the latest.
 */
const tap = '0 +Meta, 10 +Alt, 50 -Meta, 100 -Alt'

// The limits are inclusive: 500 - 100 = 400 still counts and 501 does not. A chord from 100 to 701
// lasts 601 ms, which is no tap, so the one that ends at 740 is a first tap again.
test.each([
  ['two taps', `${tap}, 300 +Alt, 310 +Meta, 400 -Meta, 500 -Alt`, [500]],
  ['two taps with repeated presses', `${tap}, 300 +Meta, 310 +Alt, 350 +Alt, 360 -Alt, 370 -Meta`, [370]],
  [
    'a third tap starts anew',
    `${tap}, 150 +Meta, 150 +Alt, 200 -Alt, 200 -Meta, 250 +Meta, 250 +Alt, 300 -Alt, 300 -Meta`,
    [200],
  ],
  ['a second tap that ends too late', `${tap}, 300 +Meta, 300 +Alt, 501 -Meta, 501 -Alt`, []],
  [
    'the late tap counts as a first one',
    `${tap}, 300 +Meta, 300 +Alt, 501 -Meta, 501 -Alt, 600 +Meta, 600 +Alt, 700 -Alt, 700 -Meta`,
    [700],
  ],
  [
    'a chord held for 601 ms forgets the tap before',
    `${tap}, 100 +Meta, 110 +Alt, 600 -Alt, 701 -Meta, 710 +Meta, 720 +Alt, 730 -Alt, 740 -Meta`,
    [],
  ],
  ['Shift in the chord', `${tap}, 200 +Meta, 210 +Alt, 220 +Shift, 230 -Shift, 240 -Alt, 250 -Meta`, []],
  ['Command alone', '0 +Meta, 10 -Meta, 20 +Meta, 30 -Meta', []],
  ['a letter between the taps', `${tap}, 150 +k, 160 -k, 200 +Meta, 210 +Alt, 220 -Alt, 230 -Meta`, []],
  ['a release whose press went elsewhere', `${tap}, 150 -Alt, 200 +Meta, 210 +Alt, 220 -Alt, 230 -Meta`, []],
])('%s', (_case, events, expected) => {
  expect(doubleTapsAt(events)).toEqual(expected)
})
