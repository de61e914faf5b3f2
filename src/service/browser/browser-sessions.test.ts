import { expect, test } from 'vitest'
import { newBrowserSession, readBrowserSessions } from '../../domain/browser/browser-session'
import { startTestService } from '../testing/test-service'

const tab = newBrowserSession({
  id: '0b54cafe-0000-4000-a000-000000000000',
  url: 'https://example.org/',
  title: 'Example',
})

test('a tab is shared, and of two clients that change it, the later one must look again', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const [saved] = readBrowserSessions((await client.saveBrowserSession(tab, 0)).browserSessionsJson)
  expect(saved).toEqual({ ...tab, revision: 1, reviewRevision: 1 })

  const review = JSON.stringify({ drafts: 'x'.repeat(5000) })
  const [reviewed] = readBrowserSessions(
    (await client.saveBrowserSession({ ...tab, reviewStateJson: review }, 1)).browserSessionsJson,
  )
  expect(reviewed).toMatchObject({ revision: 2, reviewRevision: 2, reviewStateJson: '' })
  // The empty text leaves the document as it is.
  await client.saveBrowserSession({ ...tab, title: 'New', reviewStateJson: '' }, 2)
  expect(await client.getBrowserReview(tab.id, 2)).toBe(review)

  await expect(client.saveBrowserSession({ ...tab, closed: true }, 1)).rejects.toMatchObject({
    name: 'STALE_REVISION',
  })
  await expect(client.saveBrowserSession({ ...tab, title: 7 }, 3)).rejects.toMatchObject({
    name: 'INVALID_ARGUMENT',
  })
  await service.restart()
  const { browserSessionsJson } = await (await service.connect('a')).getSnapshot()
  expect(readBrowserSessions(browserSessionsJson)).toMatchObject([{ title: 'New', revision: 3 }])
})
