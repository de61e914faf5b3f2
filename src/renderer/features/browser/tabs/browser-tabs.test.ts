import { expect, test, vi } from 'vitest'
import { readBrowserSessions } from '../../../../domain/browser/browser-session'
import { browserSessionRecord } from '../../../../domain/browser/browser-tab'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { openPage } from '../../../testing/open-page'
import { browserTab, browserTabs, changeBrowserTab, closeBrowserTab, reopenBrowserTab } from './browser-tabs'
import { openBrowserView } from './open-browser-view'

const url = 'https://example.org/'

test('a tab is shared, and changes of two computers meet in it', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  const serviceId = shell.getState().serviceIdentity!.serviceId
  const shared = async () => readBrowserSessions((await other.quilfen.getSnapshot()).browserSessionsJson)[0]!

  const id = openBrowserView(url)!
  expect(browserTab(id)).toMatchObject({ url, title: 'example.org' })
  await vi.waitFor(async () => expect(await shared()).toMatchObject({ id, url, revision: 1 }))

  // The other computer is faster, and the user here does not know yet.
  await other.quilfen.saveBrowserSession(serviceId, { ...(await shared()), title: 'Theirs' }, 1)
  changeBrowserTab(id, { url: `${url}mine` })
  await vi.waitFor(async () =>
    expect(await shared()).toMatchObject({ url: `${url}mine`, title: 'Theirs', revision: 3 }),
  )
  await vi.waitFor(() => expect(browserTab(id)).toMatchObject({ title: 'Theirs', revision: 3 }))
  expect(page.toasts).toEqual([])

  await other.quilfen.saveBrowserSession(serviceId, { ...(await shared()), url: `${url}theirs` }, 3)
  changeBrowserTab(id, { url: `${url}again` })
  await vi.waitFor(() => expect(page.toasts).toHaveLength(1))
  expect(page.toasts[0]).toContain('This browser review changed on another computer.')
  expect(browserTab(id)!.url).toBe(`${url}again`)

  closeBrowserTab(id)
  expect(browserTabs.getState().tabs).toEqual([])
  reopenBrowserTab(id)
  expect(browserTab(id)).toBeDefined()
})

test('comments are saved on when the answer to their last save is lost', async () => {
  const { quilfen } = await openPage()
  const id = openBrowserView(url)!
  await vi.waitFor(() => expect(browserTab(id)?.revision).toBe(1))
  // Longer ones are left out of snapshots.
  const write = (comment: string) =>
    changeBrowserTab(id, { reviewStateJson: JSON.stringify({ comment: comment.repeat(1000) }) })
  const { saveBrowserSession } = quilfen
  quilfen.saveBrowserSession = async (...save) => {
    quilfen.saveBrowserSession = saveBrowserSession
    await saveBrowserSession(...save)
    write('ab')
    throw new Error('The line is lost.')
  }
  write('a')
  await vi.waitFor(async () => {
    const { serviceId, browserSessionsJson } = await quilfen.getSnapshot()
    const { reviewRevision } = readBrowserSessions(browserSessionsJson)[0]!
    expect(await quilfen.getBrowserReview(serviceId, id, reviewRevision)).toContain('abab')
  })
})

test('comments that change while they are fetched arrive, and nothing is told as a failure', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  const serviceId = shell.getState().serviceIdentity!.serviceId
  const id = openBrowserView(url)!
  await vi.waitFor(() => expect(browserTab(id)?.revision).toBe(1))
  const write = async (comment: string) => {
    const [record] = readBrowserSessions((await other.quilfen.getSnapshot()).browserSessionsJson)
    const reviewStateJson = JSON.stringify({ comment: comment.repeat(1000) })
    await other.quilfen.saveBrowserSession(serviceId, { ...record!, reviewStateJson }, record!.revision)
  }
  const { getBrowserReview } = page.quilfen
  page.quilfen.getBrowserReview = async (...review) => {
    page.quilfen.getBrowserReview = getBrowserReview
    await write('ab')
    return getBrowserReview(...review)
  }
  await write('a')
  await refreshSnapshot()
  await vi.waitFor(() => expect(browserTab(id)?.reviewStateJson).toContain('abab'))
  expect(page.toasts).toEqual([])
})

test("no login stands in the record of a machine's own page", async () => {
  await openPage()
  shell.setState({ activeConnectionId: 'server' })
  const login = 'http://me:secret@'
  const ids = ['localhost:3000/a?b#c', 'example.org/'].map(address => openBrowserView(login + address)!)
  expect(ids.map(id => browserSessionRecord(browserTab(id)!).url)).toEqual([
    'http://localhost:3000/a?b#c',
    'http://me:secret@example.org/',
  ])
})

test('a tab that is closed elsewhere goes here, too', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  const serviceId = shell.getState().serviceIdentity!.serviceId
  const id = openBrowserView(url)!
  await vi.waitFor(() => expect(browserTab(id)?.revision).toBe(1))
  const [record] = readBrowserSessions((await other.quilfen.getSnapshot()).browserSessionsJson)
  await other.quilfen.saveBrowserSession(serviceId, { ...record!, closed: true }, 1)
  await refreshSnapshot()
  expect(browserTabs.getState().tabs).toEqual([])
})

test('tabs of one machine are saved while another one does not answer', async () => {
  const { quilfen } = await openPage()
  const asked: string[] = []
  quilfen.saveBrowserSession = service => {
    asked.push(service)
    return new Promise(() => {})
  }
  openBrowserView(url)
  const serviceIdentity = { ...shell.getState().serviceIdentity!, serviceId: 'next' }
  const snapshot = { ...shell.getState().snapshot!, serviceId: 'next' }
  shell.setState({ serviceIdentity, snapshot })
  openBrowserView(url)
  expect(asked).toEqual([expect.any(String), 'next'])
})
