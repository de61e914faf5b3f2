import { expect, test, vi } from 'vitest'
import type { BrowserRoute } from '../../../../domain/browser/browser-route'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { browserTab } from '../tabs/browser-tabs'
import { openBrowserView } from '../tabs/open-browser-view'
import { BrowserPage } from './browser-page'

test('a page that was tried again does not come back to a user who has gone elsewhere', async () => {
  const { quilfen } = await openPage()
  const way = (port: number) =>
    ({ url: `http://localhost:${port}/`, forward: { id: `${port}` } }) as unknown as BrowserRoute
  let findWay = (_found: BrowserRoute) => {}
  const loaded: string[] = []
  Object.assign(quilfen, {
    routeBrowserReviewURL: async () => way(4000),
    listPortForwards: async () => [],
    closePortForward: async () => {},
    navigateBrowserView: async (_id: string, url: string) => void loaded.push(url),
  })
  shell.setState({ activeConnectionId: 'server' })
  const id = openBrowserView('http://localhost:3000/')!
  await vi.waitFor(() => expect(browserTab(id)).toMatchObject({ routeReady: true, routeForwardId: '4000' }))

  quilfen.routeBrowserReviewURL = () => new Promise(resolve => (findWay = resolve))
  const page = new BrowserPage(id)
  const { url } = way(4000)
  page.hear({ id, type: 'load-error', code: -102, description: 'refused', url, followed: true })
  page.reload()
  page.navigate('https://example.org/')
  const history = { canGoBack: true, canGoForward: false, devToolsOpen: false }
  page.hear({ id, type: 'navigated', url: 'https://example.org/', followed: false, ...history })
  await new Promise(resolve => setTimeout(resolve))
  findWay(way(5000))
  await new Promise(resolve => setTimeout(resolve))
  expect(loaded).toEqual(['https://example.org/'])
})
