/*
 * Follows a page comment whose saving fails: it is kept as an unsent record, and returns to the
 * page once a window is said to have closed. By then a second record for the same page lies beside
 * it, and both comments must end up in the saved session.
 */
import { expect, test } from 'vitest'
import { readBrowserReview } from '../../../domain/browser/browser-review'
import { readBrowserSessions } from '../../../domain/browser/browser-session'
import { openPage } from '../../testing/open-page'
import { changeBrowserTab } from '../browser/tabs/browser-tabs'
import { openBrowserView } from '../browser/tabs/open-browser-view'
import { keepUnsentRecords } from './keep-unsent-records'

test('comments on a page that its machine has not got outlast the window, beside what others write there', async () => {
  const { quilfen } = await openPage()
  // Caught from keepUnsentRecords, so that the test chooses the moment.
  let tellOfClosedWindow = () => {}
  quilfen.onWindowClosed = listener => {
    tellOfClosedWindow = listener
    return () => {}
  }
  keepUnsentRecords()
  const session = async () => readBrowserSessions((await quilfen.getSnapshot()).browserSessionsJson)[0]
  // With no keys of its own to name, the page is also given the record that it keeps itself.
  const kept = () => quilfen.takeUnsentRecords('local', [])
  const id = openBrowserView('https://example.org/')!
  await expect.poll(session).toMatchObject({ id, revision: 1 })

  const { saveBrowserSession } = quilfen
  quilfen.saveBrowserSession = () => Promise.reject(new Error('The line is lost.'))
  changeBrowserTab(id, { reviewStateJson: '{"comment":"Make it green"}' })
  await expect.poll(kept).toEqual([expect.stringContaining('Make it green')])

  quilfen.saveBrowserSession = saveBrowserSession
  // Spread last over a copy of the kept record, these two win, while machine and page stay the
  // same.
  const left = { id: crypto.randomUUID(), reviewStateJson: '{"comment":"Make it larger"}' }
  await quilfen.keepUnsentRecord(left.id, JSON.stringify({ ...JSON.parse((await kept())[0]!), ...left }))
  tellOfClosedWindow()
  await expect
    .poll(async () => readBrowserReview((await session())!.reviewStateJson).comment)
    .toBe('Make it larger\nMake it green')
  await expect.poll(kept).toEqual([])
})
