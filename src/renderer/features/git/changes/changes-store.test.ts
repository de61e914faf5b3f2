import { expect, test } from 'vitest'
import type { GitDiffListing } from '../../../../domain/git/git-records'
import { openPage } from '../../../testing/open-page'
import { submitNewWorkspace } from '../../workspaces/new-workspace'
import { changes, forgetChanges, readChanges } from './changes-store'

test('an answer that comes when the sidebar is gone is not there when it comes back', async () => {
  const page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  let answer = (_listing: GitDiffListing) => {}
  page.quilfen.listGitDiffs = () => new Promise(resolve => (answer = resolve))
  const reading = readChanges()
  forgetChanges()
  answer({ entries: [] } as unknown as GitDiffListing)
  await reading
  expect(changes.getState().answers.size).toBe(0)
})
