import { expect, test } from 'vitest'
import type { GitWorktreeListing } from '../git/git-records'
import { findWorktreeForPath } from '../git/worktree-context'
import { workspaceGitPreview } from './workspace-preview'

function listing(paths: string[], originUrl = ''): GitWorktreeListing {
  const entries = paths.map(path => ({ path, isMain: path === '/repo' }))
  return { entries, originUrl } as GitWorktreeListing
}

test('the main worktree comes first, and what has no room is counted', () => {
  const { worktrees, hiddenWorktrees } = workspaceGitPreview(listing(['/a', '/b', '/c', '/d', '/repo', '/e']))
  expect([...worktrees.map(({ path }) => path), hiddenWorktrees]).toEqual(['/repo', '/a', '/b', '/c', 2])
})

test.each([
  ['git@host:group/project.git', 'host/group/project'],
  ['https://me:secret@host:8443/group/project/', 'host:8443/group/project'],
  [' ../elsewhere ', '../elsewhere'],
])('the origin %s is shown as %s', (originUrl, shown) => {
  expect(workspaceGitPreview(listing([], originUrl)).origin).toBe(shown)
})

test.each([
  ['/repo/sub/dir', '/repo/sub'],
  ['/repo/subway', '/repo'],
  ['/repo-2', undefined],
])('%s belongs to the worktree %s', (path, owner) => {
  expect(findWorktreeForPath(listing(['/repo', '/repo/sub']), path)?.path).toBe(owner)
})
