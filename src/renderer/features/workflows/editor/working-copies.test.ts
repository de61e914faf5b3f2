/*
 * Tests that edited definitions and the journal of unsaved texts agree, on a page from openPage.
 * One case has a text left for a workflow that is being edited here, the other a save that fails.
 */
import { expect, test, vi } from 'vitest'
import { workflowScopeKey } from '../../../../domain/workspaces/view-scope'
import { textKey } from '../../../model/journals/text-journal'
import { openPage } from '../../../testing/open-page'
import { saveDefinition } from '../workflow/save-definition'
import { keepWorkingCopies, setWorkingCopy, takeLeftCopies, workingCopyAt } from './working-copies'

test('what another window has left waits while its workflow is edited here', async () => {
  const { quilfen } = await openPage()
  const place = { scope: workflowScopeKey('local'), path: '/nightly' }
  const key = textKey(place.scope, place.path)
  keepWorkingCopies()
  await quilfen.saveDocumentRecovery({ ...place, text: 'left', baseRevision: '1', recordedAt: 1 })
  setWorkingCopy(key, { source: 'begun', baseRevision: '1' })
  takeLeftCopies()
  const countTexts = async () => (await quilfen.listUnsavedPlaces()).length
  // One text is the copy begun here, the other the left one, which restoreCopies gives back when
  // its place is taken.
  await vi.waitFor(async () => expect(await countTexts()).toBe(2))

  // Without the copy begun here only the left text remains, and the next take can adopt it.
  setWorkingCopy(key, undefined)
  await vi.waitFor(async () => expect(await countTexts()).toBe(1))
  takeLeftCopies()
  await vi.waitFor(() => expect(workingCopyAt(key)?.source).toBe('left'))
})

test('what is being saved is in the journal, or after a crash an earlier text would seem to be newer', async () => {
  const { quilfen } = await openPage()
  const scope = workflowScopeKey('local')
  const key = textKey(scope, '/hourly')
  const copy = { source: 'newest', baseRevision: '1' }
  keepWorkingCopies()
  setWorkingCopy(key, copy)
  // Rejects with what the journal holds at the moment of the call, which shows whether the newest
  // text was written before the service was asked.
  quilfen.workflow = async () => Promise.reject(await quilfen.takeDocumentRecoveries(scope, []))
  await expect(saveDefinition('hourly', copy, key)).rejects.toMatchObject([{ text: 'newest' }])
})
