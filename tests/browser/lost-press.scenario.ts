/*
 * Presses the mouse around a site that stands beside a terminal, and checks which side gets the
 * focus and the end of the press. The setup opens a tab named "shell" and a browser tab for a
 * local page, and both tests share that arrangement. Pointer events are sent either to `window`,
 * which holds both sides, or straight to `site`, and the difference between the two is what the
 * tests are about.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, test, vi } from 'vitest'
import { middleOf, standBesideShell } from '../driver/beside-shell'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

const server = createServer((_, response) => {
  response.setHeader('content-type', 'text/html')
  response.end('<title>site</title><select><option>One</select>')
})
let window: DrivenWindow
let site: DrivenWindow

/** A terminal with a site beside it. */
beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const origin = `localhost:${(server.address() as AddressInfo).port}`
  const app = await launchApp()
  window = await connectedWindow(app)
  await window.evaluate(
    `quilfen.createTemporaryTab().then(({ id }) => quilfen.renameSessionTab(id, 'shell'))`,
  )
  await window.waitFor('.view-tab', 'shell')
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('input[type="text"]')
  await window.press('Control+KeyA')
  await window.type(`http://${origin}/`)
  await window.click('.primary-button')
  // `embedded` fails until the page exists, so it is tried again for up to 15 seconds.
  site = await vi.waitFor(() => app.embedded('webview', origin), 15_000)
  await site.waitUntil('document.hasFocus() && document.title === "site"')
  await standBesideShell(window)
})
afterAll(() => void server.close())

// `from` is where the window last saw the pointer before the list opened, and `pressed` is the
// class of the element that must have the focus in the end: the terminal's input, or an element
// without a class.
test.each([
  ['a list of the site is for what was pressed', 'controlledframe', 'terminal-native-input'],
  ['a page is not for what was below that', '.view-tab', ''],
])('a press that only closes %s', async (_, from, pressed) => {
  // The press that follows goes to the site alone, so this move is the last that the window hears
  // before the list opens.
  await window.pointer('mouseMoved', await middleOf(window, from))
  // A list opens at once, and keeps the end of its press.
  await site.pointer('mousePressed', await middleOf(site, 'select'))
  await window.waitUntil(`document.activeElement.localName === 'controlledframe'`)
  const shell = await middleOf(window, '.terminal-pane')
  // Without a display no list keeps a press. With one, this is all that the window hears.
  await window.pointer('mouseMoved', shell, 'left')
  await window.pointer('mouseReleased', shell)
  // By its answer the core has done what it was told before.
  await window.evaluate('quilfen.listBrowserHistory()')
  await window.waitUntil(`document.activeElement.className === '${pressed}'`)
})

test('a press that is let go of beside a site ends there, and presses nothing in the window', async () => {
  await site.evaluate(`{
    heard = []
    for (const type of ['mousedown', 'mouseup']) addEventListener(type, () => heard.push(type))
  }`)
  // The press begins in the site, is dragged nine pixels up and then onto the reload button, where
  // it is let go.
  const inSite = await middleOf(window, 'controlledframe')
  const reload = await middleOf(window, '.browser-toolbar [aria-label="Reload"]')
  await window.pointer('mouseMoved', inSite)
  await window.pointer('mousePressed', inSite)
  await window.pointer('mouseMoved', { x: inSite.x, y: inSite.y - 9 }, 'left')
  await window.pointer('mouseMoved', reload, 'left')
  await window.pointer('mouseReleased', reload)
  // The exact text allows one press and one release, in this order. A reload would also take
  // `heard` away together with the page.
  await site.waitUntil(`heard.join() === 'mousedown,mouseup'`)
})
