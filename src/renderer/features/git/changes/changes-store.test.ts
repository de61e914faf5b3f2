/*
 * Checks what becomes of a read of the changes when the world moves on before its answer. Both
 * tests hold the answer back by keeping the promise's resolve function, change the state, and only
 * then let it through.
 */
import { expect, test, vi } from 'vitest'
import type { GitDiffListing } from '../../../../domain/git/git-records'
import { shell } from '../../../model/state/shell-store'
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
  // By now the read must have called listGitDiffs, or this would be the empty placeholder and the
  // await below would never end.
  answer({ entries: [] } as unknown as GitDiffListing)
  await reading
  expect(changes.getState().answers.size).toBe(0)
})

test('a read that waits for an earlier one asks no machine that the window has turned to meanwhile', async () => {
  const page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  let answer = (_listing: GitDiffListing) => {}
  const ask = vi.fn(() => new Promise<GitDiffListing>(resolve => (answer = resolve)))
  page.quilfen.listGitDiffs = ask
  const reading = [readChanges(), readChanges()]
  // This has to come before the answer, which lets the waiting second read go on and look for its
  // workspace.
  shell.setState({ activeConnectionId: 'another' })
  answer({ entries: [] } as unknown as GitDiffListing)
  await Promise.all(reading)
  expect(ask).toHaveBeenCalledOnce()
})
