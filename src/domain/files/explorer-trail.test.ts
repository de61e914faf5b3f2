/*
 * Checks where a trail of folders begins and which of its segments fold up when the room runs out.
 */
import { expect, test } from 'vitest'
import { collapsedTrailRange, explorerTrail } from './explorer-trail'

test.each([
  ['/', '/=/'],
  ['/w2/a', '/=/ w2=/w2 a=/w2/a'],
  ['/w', 'Outer=/w'],
  ['/w/in/a/b', 'Inner=/w/in/ a=/w/in/a b=/w/in/a/b'],
])('the trail to %s', (path, expected) => {
  const workspaces = [
    { label: 'Outer', rootPath: '/w' },
    { label: 'Inner', rootPath: '/w/in/' },
  ]
  const trail = explorerTrail(path, workspaces).map(segment => `${segment.name}=${segment.path}`)
  expect(trail.join(' ')).toBe(expected)
})

// In the third case 170 less the first 50 and the ellipsis's 20 leaves 100, just enough for the
// last two segments, so segments 1 and 2 fold up. In the fourth the last segment shows although it
// is wider than the room.
test.each([
  [[50, 50, 50], 150, undefined],
  [[500, 500], 100, undefined],
  [[50, 50, 50, 50, 50], 170, 3],
  [[50, 10, 10, 500], 170, 3],
])('segments of %j in %d fold up to %s', (widths, available, end) => {
  expect(collapsedTrailRange(widths, available, 20)?.end).toBe(end)
})
