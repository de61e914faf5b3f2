/*
 * Follows moveWorkspace through a move that succeeds, one that is refused and one that changes
 * nothing, looking at this window's order and at what a second client gets.
 */
import { expect, test, vi } from 'vitest'
import { shell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { openPage } from '../../testing/open-page'
import { moveWorkspace } from './move-workspace'

const shownOrder = () =>
  shell
    .getState()
    .snapshot?.workspaces.map(({ label }) => label)
    .join('')

test('a moved workspace has its new place at once and everywhere, a refused move is taken back', async () => {
  const page = await openPage()
  for (const label of ['a', 'b', 'c']) await page.quilfen.createWorkspace('/tmp', label)
  const [a, b, c] = (await refreshSnapshot()).workspaces.map(({ id }) => id)

  const moving = moveWorkspace(c!, a!, true)
  // Holds before the await, because the snapshot is changed before the request is sent.
  expect(shownOrder()).toBe('cab')
  await moving
  const other = await page.anotherComputer()
  expect((await other.quilfen.getSnapshot()).workspaces.map(({ id }) => id)).toEqual([c, a, b])

  page.quilfen.reorderWorkspace = vi.fn().mockRejectedValue(new Error('no'))
  // Would give 'acb'. After the refusal the snapshot is fetched again, which brings back 'cab'.
  await moveWorkspace(a!, c!, true)
  expect(shownOrder()).toBe('cab')
  expect(page.toasts).toEqual(['Could not move workspace: no'])
  // a already stands right after c, so no request follows and the count stays at the refused one.
  await moveWorkspace(a!, c!, false)
  expect(page.quilfen.reorderWorkspace).toHaveBeenCalledOnce()
})
