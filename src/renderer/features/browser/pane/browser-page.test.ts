/*
 * Tests two races of a browser page: a slow route that is found after the user has moved on, and a
 * popup that is reported after its tab has closed. Both replace calls of the bridge object with
 * stubs and record what reaches them.
 */
import { expect, test, vi } from 'vitest'
import type { BrowserViewEvent } from '../../../../domain/browser/browser-view'
import type { PortForwardRoute } from '../../../../domain/machines/port-forward'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { browserTab, closeBrowserTab } from '../tabs/browser-tabs'
import { openBrowserView } from '../tabs/open-browser-view'
import { BrowserPage, browserPage } from './browser-page'

test('a page that was tried again does not come back to a user who has gone elsewhere', async () => {
  const { quilfen } = await openPage()
  const url = 'http://localhost:3000/'
  const way = (id: string) => ({ id }) as PortForwardRoute
  // Holds the resolver of the pending route, so the test decides when the second route is found.
  let findWay = (_found: PortForwardRoute) => {}
  const loaded: string[] = []
  Object.assign(quilfen, {
    routeBrowserReviewURL: async () => way('first'),
    listPortForwards: async () => [],
    closePortForward: async () => {},
    navigateBrowserView: async (_id: string, url: string) => void loaded.push(url),
  })
  shell.setState({ activeConnectionId: 'server' })
  const id = openBrowserView(url)!
  // The first route has to be settled before the stub is replaced, or the opening itself could
  // wait on the promise that is resolved by hand.
  await vi.waitFor(() => expect(browserTab(id)).toMatchObject({ routeReady: true, routeForwardId: 'first' }))

  quilfen.routeBrowserReviewURL = () => new Promise(resolve => (findWay = resolve))
  const page = new BrowserPage(id)
  page.hear({ id, type: 'load-error', code: -102, description: 'refused', url, followed: true })
  // Reloading after the load error asks for a route again, which now stays pending while the user
  // navigates away.
  page.reload()
  page.navigate('https://example.org/')
  const history = { canGoBack: true, canGoForward: false, devToolsOpen: false }
  page.hear({ id, type: 'navigated', url: 'https://example.org/', followed: false, ...history })
  // A zero timeout lets the promise callbacks already queued run before the late route arrives,
  // and again after it.
  await new Promise(resolve => setTimeout(resolve))
  findWay(way('second'))
  await new Promise(resolve => setTimeout(resolve))
  // Had the late route been followed, the localhost address would be loaded as a second entry.
  expect(loaded).toEqual(['https://example.org/'])
})

test('what a site opens while its tab closes ends, too', async () => {
  const { quilfen } = await openPage()
  const hear = vi.fn<(listener: (event: BrowserViewEvent) => void) => void>()
  const ended: string[] = []
  Object.assign(quilfen, {
    onBrowserViewEvent: hear,
    destroyBrowserView: async (id: string) => void ended.push(id),
  })
  const url = 'https://example.org/'
  const id = openBrowserView(url)!
  browserPage(id)
  closeBrowserTab(id)
  // Takes the listener registered last and calls it by hand, as an event that was on its way while
  // the tab closed.
  const [tell] = hear.mock.lastCall!
  tell({ id, type: 'open-requested', url, childId: 'popup', inBackground: true })
  expect(ended).toEqual([id, 'popup'])
})
