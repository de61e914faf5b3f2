import { expect, test } from 'vitest'
import type { GitDiffEntry } from './git-records'
import {
  changesInside,
  cutChanges,
  groupChanges,
  listingTotals,
  outermostChanges,
  sortGitDiffs,
} from './git-status'

/** "path" is modified, "path:status" anything else. Each adds two lines and removes one. */
const entries = (text: string): GitDiffEntry[] =>
  text.split(' ').map(word => {
    const [path = '', status = 'modified'] = word.split(':')
    return { path, status, additions: 2, deletions: 1 }
  })
const paths = (list: GitDiffEntry[]) => list.map(({ path }) => path).join(' ')

test('changes are sorted by their status, then by their path', () => {
  expect(paths(sortGitDiffs(entries('c:new lib:submodule b:untracked Z a')))).toBe('a Z b lib c')
})

test('the files of a nested repository stand and count only under it', () => {
  const all = entries(
    'libs lib:submodule lib/x lib/inner:submodule lib/inner/y lib/z:untracked new:untracked',
  )
  const { tracked, untracked, trackedTotals } = groupChanges(cutChanges(all, 10), '')
  expect([paths(tracked), paths(untracked), trackedTotals.files]).toEqual(['libs lib', 'new', 2])
  expect(paths(outermostChanges(changesInside(all, 'lib')))).toBe('lib/x lib/inner lib/z')
  expect(paths(groupChanges(cutChanges(all, 10), ' Y  inner').tracked)).toBe('lib/inner/y')
})

test('a list that is cut keeps its counts, and each kind has room of its own', () => {
  const listing = cutChanges(entries('u:untracked v:untracked w:untracked a b c d lib:submodule'), 2)
  expect(paths(listing.entries)).toBe('u v a b lib')
  expect(listingTotals(listing).files).toBe(8)
  expect(groupChanges(listing, '')).toMatchObject({
    trackedTotals: { files: 5, additions: 10, deletions: 5 },
    untrackedCount: 3,
  })
  expect(groupChanges(listing, 'a')).toMatchObject({ trackedTotals: { files: 1 }, untrackedCount: 0 })
})
