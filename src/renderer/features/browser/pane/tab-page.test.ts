import { expect, test, vi } from 'vitest'
import type { BrowserViewEvent } from '../../../../domain/browser/browser-view'
import { openPage } from '../../../testing/open-page'
import { closeBrowserTab } from '../tabs/browser-tabs'
import { openBrowserView } from '../tabs/open-browser-view'
import { TabPage, tabPage } from './tab-page'

test('the field names the address that the user has given until something has come from there', async () => {
  const { quilfen } = await openPage()
  Object.assign(quilfen, { navigateBrowserView: async () => {} })
  vi.stubGlobal('document', { activeElement: null })
  const id = openBrowserView('https://example.org/')!
  const page = new TabPage(id)
  const tell = (url: string, loading: boolean) => {
    const state = { canGoBack: false, canGoForward: false, devToolsOpen: false, loadError: null }
    page.hear({ id, type: 'changed', page: { ...state, url, loading } })
    return page.status.getState().typedAddress
  }
  page.navigate('https://slow.test/')
  expect(tell('https://example.org/', true)).toBe('https://slow.test/')
  expect(tell('https://slow.test/', true)).toBeNull()
  page.navigate('https://slow.test/empty')
  expect(tell('https://slow.test/', false)).toBeNull()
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
  tabPage(id)
  closeBrowserTab(id)
  const [tell] = hear.mock.lastCall!
  tell({ id, type: 'open-requested', url, childId: 'popup', inBackground: true })
  expect(ended).toEqual([id, 'popup'])
})
