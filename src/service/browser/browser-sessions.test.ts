/*
 * Tests the store of tabs from two sides: through clients of a running service, for revisions,
 * stale saves and the take-over, and directly on files in a temporary folder, for what a save
 * writes. Each test is one chain of saves, so an expected revision depends on the successful saves
 * before it.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { newBrowserSession, readBrowserSessions } from '../../domain/browser/browser-session'
import { startTestService } from '../testing/test-service'
import { BrowserSessions } from './browser-sessions'

const tab = newBrowserSession({
  id: '0b54cafe-0000-4000-a000-000000000000',
  url: 'https://example.org/',
  title: 'Example',
})

test('a tab is shared, and of two clients that change it, the later one must look again', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const [saved] = readBrowserSessions((await client.saveBrowserSession(tab, 0)).browserSessionsJson)
  // A tab that is not stored yet counts as revision 0 of both kinds, and its first review text
  // counts as new, so both become 1.
  expect(saved).toEqual({ ...tab, revision: 1, reviewRevision: 1 })

  const review = JSON.stringify({ drafts: 'x'.repeat(5000) })
  const [reviewed] = readBrowserSessions(
    (await client.saveBrowserSession({ ...tab, reviewStateJson: review }, 1)).browserSessionsJson,
  )
  // The review is longer than the 1000 characters that are sent along, so the list has an empty
  // text in its place.
  expect(reviewed).toMatchObject({ revision: 2, reviewRevision: 2, reviewStateJson: '' })
  // The empty text leaves the document as it is.
  await client.saveBrowserSession({ ...tab, title: 'New', reviewStateJson: '' }, 2)
  // The save before raised the tab to revision 3, but the review is still at 2.
  expect(await client.getBrowserReview(tab.id, 2)).toBe(review)

  await expect(client.saveBrowserSession({ ...tab, closed: true }, 1)).rejects.toMatchObject({
    name: 'STALE_REVISION',
  })
  // 3 is the current revision, so only the title of the wrong type can be the reason for the
  // refusal.
  await expect(client.saveBrowserSession({ ...tab, title: 7 }, 3)).rejects.toMatchObject({
    name: 'INVALID_ARGUMENT',
  })
  await client.saveBrowserSession({ ...tab, title: 'New', reviewAgentPaneId: 'pane', reviewStateJson: '' }, 3)
  // A take-over leaves the revision at 4, so the next save still expects 4 and makes it 5.
  await client.browserAutomation({ operation: 'take-over', browserId: tab.id })
  // Who has the page is not for those to say who save the tab.
  await client.saveBrowserSession({ ...tab, title: 'Newer', reviewStateJson: '' }, 4)
  await service.restart()
  const later = await service.connect('a')
  const { browserSessionsJson } = await later.getSnapshot()
  expect(readBrowserSessions(browserSessionsJson)).toMatchObject([
    { title: 'Newer', revision: 5, takenOverFrom: 'pane' },
  ])
  expect(await later.getBrowserReview(tab.id, 2)).toBe(review)
})

test('a visit writes no long review again, and a review without a tab goes', async () => {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const [list, reviews] = [join(folder, 'list.json'), join(folder, 'reviews')]
  const open = () => new BrowserSessions(list, reviews)
  const reviewStateJson = JSON.stringify({ reviewImage: 'x'.repeat(5000) })
  // As a former version has stored it.
  writeFileSync(list, JSON.stringify([{ ...tab, revision: 1, reviewRevision: 1, reviewStateJson }]))
  const sessions = open()
  sessions.save(JSON.stringify({ ...tab, url: 'https://example.org/a', reviewStateJson: '' }), '1')
  await sessions.finish()
  const [file] = readdirSync(reviews)
  // A file that is replaced by another gets a new inode, so the same number later shows that it
  // was left alone.
  const written = statSync(join(reviews, file!)).ino
  sessions.save(JSON.stringify({ ...tab, url: 'https://example.org/b', reviewStateJson: '' }), '2')
  await sessions.finish()
  expect(readFileSync(list, 'utf8').length).toBeLessThan(1000)
  expect(statSync(join(reviews, file!)).ino).toBe(written)

  // This instance has the review only from its file, which is complete because the save before was
  // awaited.
  const later = open()
  expect(later.review(tab.id, '1')).toBe(reviewStateJson)
  // Two visits have raised revision 1 to 3. Unlike an empty text, '{}' replaces the stored review,
  // and as it stands for no review, its file is removed.
  later.save(JSON.stringify({ ...tab, reviewStateJson: '{}' }), '3')
  await later.finish()
  expect(readdirSync(reviews)).toEqual([])
})
