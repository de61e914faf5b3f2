import { expect, test } from 'vitest'
import type { GitWorktreeListing } from '../git/git-records'
import { workingDirectoryForNewTab } from './new-tab-directory'
import type { SessionTab, Workspace } from './snapshot'

test.each([
  ['/work/app/src', '/work/app/src'],
  ['/work/app-old', '/work/app'],
  ['/work/app-fix', '/work/app-fix'],
  ['', '/work/app'],
])('beside a tab in "%s" a new one starts in %s', (workingDirectory, expected) => {
  const workspace = { rootPath: '/work/app' } as Workspace
  const worktrees = { entries: [{ path: '/work/app-fix' }] } as GitWorktreeListing
  expect(workingDirectoryForNewTab(workspace, { workingDirectory } as SessionTab, worktrees)).toBe(expected)
})
