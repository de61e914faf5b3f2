import { expect, test } from 'vitest'
import type { GitWorktreeListing } from '../git/git-records'
import { workingDirectoryForNewTab } from './new-tab-directory'
import type { SessionTab, Workspace } from './snapshot'

test.each([
  ['/mine/app/src', '/mine/app/src'],
  ['/mine/app-old', '/mine/app'],
  ['/mine/app-fix', '/mine/app-fix'],
  ['/disk/app-fix', '/mine/app-fix'],
  ['', '/mine/app'],
])('beside a tab in "%s" a new one starts in %s', (workingDirectory, expected) => {
  const workspace = { rootPath: '/mine/app' } as Workspace
  const worktrees = { entries: [{ path: '/mine/app-fix', realPath: '/disk/app-fix' }] } as GitWorktreeListing
  expect(workingDirectoryForNewTab(workspace, { workingDirectory } as SessionTab, worktrees)).toBe(expected)
})
